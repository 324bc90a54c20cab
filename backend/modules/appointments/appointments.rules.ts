import type { Appointment } from '#domain/appointment/appointment';
import { isShopper, type Caller } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import { oneOf } from '#backend/engine/access/validators';

/** Managers need no permission for appointments. */
const managesAppointments = ({ role }: Caller) => role === 'admin' || role === 'manager';

/** appointments/{id}. Only `appointments-bookAppointment` creates them. */
export const appointmentsRules = {
  view: caller => {
    if (managesAppointments(caller)) return {};
    return isShopper(caller) ? { ownerId: caller.uid } : undefined;
  },
  scope: ({ ownerId }) => (ownerId ? [['user.id', '==', ownerId]] : []),
  update: (caller, change) =>
    managesAppointments(caller) && changesAreValid(change, { status: oneOf('rejected') }),
} satisfies Rules<Appointment, { ownerId?: string }>;

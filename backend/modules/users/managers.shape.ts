import { managerPermissions, type ManagerPermissions } from '#domain/user/manager-permissions';
import type { RecordShape } from '#backend/engine/access/record-shape';
import { isBoolean, listOf, oneOf } from '#backend/engine/access/validators';

/** features/managers/managersList/{uid} */
export const managerShape: RecordShape<ManagerPermissions> = {
  fields: { active: isBoolean, permissions: listOf(oneOf(...managerPermissions)) },
  mandatory: ['active', 'permissions'],
};

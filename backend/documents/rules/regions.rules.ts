import type { Region } from '#domain/region/region';
import { isAdmin, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, keepOthers } from './fields.ts';
import { flag, listOf, moment, number, text } from './forms.ts';
import { everybody, type Rules } from './rules.ts';

const onTheForm = { name: text, active: flag, pincodes: listOf(number, 5000), createdAt: moment };

const save = (caller: Caller, change: Created<Region> | Updated<Region>) => {
  keepOthers(change, onTheForm);
  return isAdmin(caller) && changesFit(change, onTheForm);
};

/** features/multiRegion/regions/{id} */
export const regionsRules = {
  view: everybody,
  create: save,
  update: save,
  delete: isAdmin,
} satisfies Rules<Region>;

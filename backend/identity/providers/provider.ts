import type { Person } from '../accounts.ts';

/** Finds out whom a provider vouches for with this credential; throws Refused when it vouches for nobody. */
export type CheckCredential = (credential: string) => Promise<Person>;

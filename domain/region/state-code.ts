/** A state for postal addresses, from the `codes` list of settings/states. */
export interface StateCode {
  state: string;
  code: string;
}

/** Returns the address's state code if it belongs to the named state. Without a list of states, any code will do. */
export function checkStateCode(
  { state = '', stateCode = '' }: { state?: string; stateCode?: string },
  codes: readonly StateCode[],
): string {
  const name = state.trim().toLowerCase();
  const isKnown = codes.some(({ code, state }) => code === stateCode && state.toLowerCase() === name);
  return isKnown || !codes.length ? stateCode : '';
}

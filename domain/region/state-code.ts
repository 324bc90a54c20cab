/** A state for postal addresses, from the `codes` list of settings/states. */
export interface StateCode {
  state: string;
  code: string;
}

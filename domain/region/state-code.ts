/** One of the states that addresses can lie in, from the list `codes` of settings/states. */
export interface StateCode {
  state: string;
  code: string;
}

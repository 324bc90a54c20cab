export type CounterName = 'products' | 'users' | 'sms' | 'emails';

/** analytics/{name} */
export interface AnalyticsCounters {
  /** Maintained by the server. */
  count?: number;
  /** The allowance that the operator has set, if any. It is shown, not enforced. */
  total?: number;
}

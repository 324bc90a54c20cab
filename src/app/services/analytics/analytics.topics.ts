import type { AnalyticsCounters, CounterName } from '#domain/analytics/analytics-counters';

export const counterTopics = [
  { name: 'products', request: 'analytics:getProdcutsAnalytics', response: 'analytics:prodcutsAnalytics' },
  { name: 'users', request: 'analytics:getUsersAnalytics', response: 'analytics:usersAnalytics' },
  { name: 'sms', request: 'analytics:getSmsAnalytics', response: 'analytics:smsAnalytics' },
  { name: 'emails', request: 'analytics:getEmailsAnalytics', response: 'analytics:emailsAnalytics' },
] as const satisfies readonly { name: CounterName; request: string; response: string }[];

type CounterTopics = (typeof counterTopics)[number];

/** A counter is undefined until something has been counted. */
export type AnalyticsTopics = Record<CounterTopics['request'], []> &
  Record<CounterTopics['response'], [counters: AnalyticsCounters | undefined]>;

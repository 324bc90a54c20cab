/** The CLI prints and accepts timestamps as {"$time": "2026-12-26T12:00:00.000Z"} instead of epoch milliseconds. */
export const toReadableJson = (value: unknown) =>
  JSON.stringify(
    value,
    (_, inner: unknown) => (isTimestamp(inner) ? { $time: new Date(inner.$time).toISOString() } : inner),
    2,
  );

export const fromReadableJson = (json: string): unknown =>
  JSON.parse(json, (_, inner: unknown) =>
    isTimestamp(inner) ? { $time: new Date(inner.$time).getTime() } : inner,
  );

const isTimestamp = (value: unknown): value is { $time: number | string } =>
  typeof value === 'object' && value !== null && '$time' in value;

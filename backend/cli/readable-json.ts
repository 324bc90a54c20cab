/** Moments stand as {"$time": "2026-12-26T12:00:00.000Z"} in what people read and write. */
export const toReadableJson = (value: unknown) =>
  JSON.stringify(
    value,
    (_, inner) => (isMoment(inner) ? { $time: new Date(inner.$time).toISOString() } : inner),
    2,
  );

export const fromReadableJson = (json: string): unknown =>
  JSON.parse(json, (_, inner) => (isMoment(inner) ? { $time: new Date(inner.$time).getTime() } : inner));

const isMoment = (value: unknown): value is { $time: number | string } =>
  typeof value === 'object' && value !== null && '$time' in value;

/** Returns how long `task` took, in milliseconds. */
export async function measureTime(task: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await task();
  return performance.now() - startedAt;
}

export async function measureMedian(runs: number, task: (time: number) => Promise<unknown>): Promise<number> {
  const durations: number[] = [];
  for (let time = 0; time < runs; time++) durations.push(await measureTime(() => task(time)));
  return median(durations);
}

export const median = (values: readonly number[]) =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)]!;

export const milliseconds = (time: number) => `${time < 10 ? time.toFixed(1) : Math.round(time)} ms`;

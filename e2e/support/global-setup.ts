import { demoDatabase } from '#testing/demo-database';

/** Seeds the demo database once, so that no test spends its timeout on it. */
export default async function setup(): Promise<void> {
  await demoDatabase();
}

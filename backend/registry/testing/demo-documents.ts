import { seedDemoShop } from '#backend/demo/seed';
import { pathPattern } from '#backend/engine/store/path';
import { parseFields, type Fields } from '#backend/engine/store/serialization';
import { DocumentStore } from '#backend/engine/store/store';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { triggers } from '../triggers.ts';

const demoStore = await openTestStore(triggers);
await seedDemoShop(demoStore);
const demoDocuments = await demoStore.database.query<{ path: string; data: string }>(
  `select collection || '/' || id as path, data from document order by 1`,
);

/** The demo shop without triggers, so that a test can create and delete any document. */
export const store = await DocumentStore.open(demoStore.database, []);

/** Returns a demo document that matches the pattern, or only a path if there is none. */
export function findSample(pattern: string): { path: string; fields: Fields } {
  const match = pathPattern(pattern);
  const demo = demoDocuments.find(({ path }) => match(path));
  return {
    path: demo?.path ?? pattern.replaceAll(/\{\w+\}/g, 'other'),
    fields: demo ? parseFields(demo.data) : {},
  };
}

/** Returns each field of the demo documents that match the pattern, with the first document that has it. */
export function findFieldSamples(pattern: string): { name: string; value: unknown; path: string }[] {
  const match = pathPattern(pattern);
  const samples = demoDocuments
    .filter(({ path }) => match(path))
    .flatMap(({ path, data }) =>
      Object.entries(parseFields(data)).map(([name, value]) => ({ name, value, path })),
    );
  return [...new Map(samples.toReversed().map(sample => [sample.name, sample])).values()];
}

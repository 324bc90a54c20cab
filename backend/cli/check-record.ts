import { ApiError } from '#domain/cloud/api-error';
import { fromWire } from '#domain/cloud/values';
import { findProblem, type RecordShape } from '#backend/engine/access/record-shape';
import { pathPattern } from '#backend/engine/store/path';
import type { Fields } from '#backend/engine/store/serialization';
import type { WriteGuard } from '#backend/engine/store/transaction';
import { recordShapes } from '#backend/registry/record-shapes';
import { rules } from '#backend/registry/rules';
import { isOneLetterOff } from '#backend/lib/typing-mistake';
import { readDocuments } from './backup.ts';

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each shape is for records of its own type
const entries = Object.entries<RecordShape<any>>(recordShapes).map(([pattern, shape]) => ({
  shape,
  matchPath: pathPattern(pattern),
}));

const findShape = (path: string) => entries.find(({ matchPath }) => matchPath(path))?.shape;

const appPaths = Object.keys({ ...rules, ...recordShapes }).map(pattern => ({
  pattern,
  matches: pathPattern(pattern),
}));

/** Returns the path of a document that the app reads, if this one differs from it by a single letter. */
function findMeantPath(path: string): string | undefined {
  if (appPaths.some(({ matches }) => matches(path))) return undefined;
  const ids = path.split('/');
  const alike = appPaths.map(({ pattern }) =>
    pattern
      .split('/')
      .map((part, index) => (part.startsWith('{') ? (ids[index] ?? '') : part))
      .join('/'),
  );
  return alike.find(other => isOneLetterOff(path, other));
}

/** Rejects a write that would leave a document which pages and functions cannot read. */
export const checkRecord: WriteGuard = async ({ path, before, after }) => {
  const shape = findShape(path);
  const meant = before ? undefined : findMeantPath(path);
  const problem = meant ? `did you mean ${meant}?` : shape && after && findProblem({ before, after }, shape);
  if (problem) throw new ApiError('invalid', `Nothing was written to ${path}: ${problem}`);
};

/** Returns what `put` would reject in the documents of a backup. It is restored all the same. */
export async function findProblemsInBackup(file: string): Promise<string[]> {
  const problems = new Map<string, string>();
  for await (const { collection, id, data } of readDocuments(file)) {
    const path = `${collection}/${id}`;
    const shape = findShape(path);
    if (!shape) continue;
    const after = fromWire(data) as Fields | null;
    // Fields of an earlier release do no harm.
    const problem = after && findProblem({ before: after, after }, shape);
    if (problem) problems.set(path, `${path}: ${problem}`);
    else problems.delete(path);
  }
  return [...problems.values()];
}

// `npm run types` checks the types of the domain, the backend, the app and all tests.
import { ensureInstalled, reportError } from './bootstrap.mjs';
import { run } from './run.mjs';

/** `tsconfig.spec.json` contains the app, too. */
const typedProjects = ['domain', 'backend', 'spec'];

export const checkTypes = (node, project, options) =>
  run(node, ['node_modules/typescript/bin/tsc', '-p', `tsconfig.${project}.json`, '--noEmit'], options);

if (import.meta.main)
  try {
    const node = await ensureInstalled();
    const results = await Promise.all(typedProjects.map(project => checkTypes(node, project)));
    for (const { output } of results) if (output) console.log(output.trimEnd());
    if (!results.every(({ ok }) => ok)) process.exitCode = 1;
  } catch (error) {
    reportError(error);
  }

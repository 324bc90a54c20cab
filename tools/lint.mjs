import { ensureInstalled, reportError } from './bootstrap.mjs';
import { start } from './run.mjs';

try {
  const args = process.argv.length > 2 ? process.argv.slice(2) : ['.'];
  const eslint = start(await ensureInstalled(), ['node_modules/eslint/bin/eslint.js', ...args]);
  eslint.on('close', code => (process.exitCode = code ?? 1));
} catch (error) {
  reportError(error);
}

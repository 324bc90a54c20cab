import { ensureInstalled, reportError } from './bootstrap.mjs';
import { start } from './run.mjs';

try {
  const command = start(await ensureInstalled(), ['backend/cli/main.ts', ...process.argv.slice(2)]);
  command.on('close', code => (process.exitCode = code ?? 1));
} catch (error) {
  reportError(error);
}

import { ready, tell } from './ready.mjs';
import { start } from './run.mjs';

try {
  const command = start(await ready(), ['backend/back-office/main.ts', ...process.argv.slice(2)]);
  command.on('close', code => (process.exitCode = code ?? 1));
} catch (error) {
  tell(error);
}

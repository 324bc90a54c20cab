import { buildApp } from './build.mjs';
import { ensureInstalled, reportError, serverEnvironment } from './bootstrap.mjs';
import { start } from './run.mjs';

try {
  const node = await ensureInstalled();
  await buildApp(node);
  const backend = start(node, ['backend/main.ts'], {
    env: serverEnvironment(),
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
  });
  backend.on('close', code => (process.exitCode = code ?? 1));
} catch (error) {
  reportError(error);
}

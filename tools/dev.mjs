// Runs the backend and the app in watch mode. The app listens on PORT and proxies to the backend on PORT + 1.
import { ensureInstalled, reportError, serverEnvironment } from './bootstrap.mjs';
import { start } from './run.mjs';

try {
  const node = await ensureInstalled();
  const port = Number(process.env.PORT ?? 8100);
  const backendPort = String(port + 1);
  const children = [
    start(node, ['--watch', '--watch-preserve-output', 'backend/main.ts'], {
      env: { ...serverEnvironment(), PORT: backendPort },
    }),
    start(node, ['node_modules/@angular/cli/bin/ng.js', 'serve', `--port=${port}`], {
      env: { ...process.env, BACKEND_PORT: backendPort },
    }),
  ];
  for (const child of children)
    child.on('close', code => {
      process.exitCode ??= code ?? 1;
      for (const other of children) other.kill();
    });
} catch (error) {
  reportError(error);
}

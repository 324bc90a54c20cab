import { setFlagsFromString } from 'node:v8';
import { logger } from '#backend/lib/logger';
import { StartupError } from '#backend/lib/startup-error';
import { hasDemoData } from '#backend/demo/seed';
import { signInInstructions } from '#backend/demo/users';
import { loadConfig } from './config.ts';
import { startServer } from './server.ts';

// Shut down if the parent process dies without sending a signal.
process.once('disconnect', () => process.kill(process.pid, 'SIGTERM'));
process.channel?.unref();

// A forgotten rejection belongs to one request, and must not end the process for all the others.
process.on('unhandledRejection', error => logger.error('Unhandled rejection:', error));

// By default, V8 lets the memory grow to a multiple of what is in use before it collects all garbage.
setFlagsFromString('--heap-growing-percent=50');

// The database and the uploaded files hold personal data.
process.umask(0o027);

try {
  const config = loadConfig(process.env);
  const server = await startServer(config);
  logger.info(`The shop is open at http://localhost:${server.port}`);
  if (server.backend.isSandbox && (await hasDemoData(server.backend.store)))
    logger.info(`${signInInstructions}\n`);

  // Ctrl-C can arrive twice: from the terminal and from the parent process.
  let closing: Promise<void> | undefined;
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => {
      closing ??= server.close();
    });
} catch (error) {
  logger.error(error instanceof StartupError ? error.message : error);
  // The part that did start would keep the process alive, so that no service manager restarts it.
  process.exit(1);
}

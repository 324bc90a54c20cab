import { StartupError } from '#backend/lib/startup-error';
import { howToSignIn } from '#backend/demo/users';
import { loadConfig } from './config.ts';
import { startServer } from './server.ts';

// The program that started us has ended, too suddenly to say so.
process.once('disconnect', () => process.kill(process.pid, 'SIGTERM'));
process.channel?.unref();

try {
  const settings = loadConfig(process.env);
  const shop = await startServer(settings);
  console.log(`The shop is open at http://localhost:${shop.port}`);
  if (settings.demoShop && shop.backend.isSandbox) console.log(`\n${howToSignIn}\n`);

  // Ctrl-C can reach us twice, from the terminal and from the program that started us.
  let closing: Promise<void> | undefined;
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => {
      closing ??= shop.close();
    });
} catch (error) {
  console.error(error instanceof StartupError ? error.message : error);
  process.exitCode = 1;
}

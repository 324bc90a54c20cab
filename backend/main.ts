import { CannotOpen } from './cannot-open.ts';
import { howToSignIn } from './demo/people.ts';
import { readSettings } from './settings.ts';
import { openShop } from './shop.ts';

// The program that started us has ended, too suddenly to say so.
process.once('disconnect', () => process.kill(process.pid, 'SIGTERM'));
process.channel?.unref();

try {
  const settings = readSettings(process.env);
  const shop = await openShop(settings);
  console.log(`The shop is open at http://localhost:${shop.port}`);
  if (settings.demoShop && shop.backend.isTrial) console.log(`\n${howToSignIn}\n`);

  // Ctrl-C can reach us twice, from the terminal and from the program that started us.
  let closing: Promise<void> | undefined;
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => {
      closing ??= shop.close();
    });
} catch (error) {
  console.error(error instanceof CannotOpen ? error.message : error);
  process.exitCode = 1;
}

import { cpSync, existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildApp } from './build.mjs';
import { Failure, ready, root, tell } from './bootstrap.mjs';
import { run } from './run.mjs';

try {
  const address = backendAddress(process.argv[2] ?? process.env.PUBLIC_URL);
  const node = await ready();
  await buildApp(node);
  copyApp(address);
  for (const platform of ['android', 'ios']) {
    if (!existsSync(join(root, platform))) await capacitor(node, 'add', platform);
    await capacitor(node, 'sync', platform);
  }
  console.log(`The apps for ${address} are ready to be built:
  android   open this folder with Android Studio
  ios/App   open this folder with Xcode, on a Mac`);
} catch (error) {
  tell(error);
}

function backendAddress(given) {
  if (!URL.canParse(given ?? ''))
    throw new Failure(
      'Under which address do the phones reach the shop?\n  npm run phones https://shop.example',
    );
  const { protocol, origin } = new URL(given);
  // Phones refuse an unprotected connection from an app.
  if (protocol !== 'https:') throw new Failure(`${given} has to begin with https://`);
  return origin;
}

/** In a browser the app finds its backend where it was loaded from; inside a phone it has to be told. */
function copyApp(address) {
  const [from, to] = [join(root, 'dist/app'), join(root, 'dist/phones')];
  rmSync(to, { recursive: true, force: true });
  cpSync(from, to, { recursive: true });
  const page = readFileSync(join(to, 'index.html'), 'utf8');
  writeFileSync(
    join(to, 'index.html'),
    page.replace('<head>', `<head>\n    <meta name="backend" content="${address}" />`),
  );
}

async function capacitor(node, ...args) {
  const { ok, output } = await run(node, ['node_modules/@capacitor/cli/bin/capacitor', ...args]);
  if (!ok) throw new Failure(`Capacitor could not ${args.join(' ')}:\n${output}`);
}

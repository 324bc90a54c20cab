import { buildApp } from './build.mjs';
import { ToolError, ensureInstalled, reportError } from './bootstrap.mjs';
import { run } from './run.mjs';

try {
  const url = parseBackendUrl(process.argv[2] ?? process.env.PUBLIC_URL);
  const node = await ensureInstalled();
  await buildApp(node);
  const { ok, output } = await run(node, ['tools/mobile/update-projects.ts', url]);
  if (!ok) throw new ToolError(`The projects could not be updated:\n${output}`);
  console.log(`${output}The apps for ${url} are ready to be built:
  android   open this folder with Android Studio
  ios/App   open this folder with Xcode, on a Mac`);
} catch (error) {
  reportError(error);
}

function parseBackendUrl(input) {
  if (!URL.canParse(input ?? ''))
    throw new ToolError('Pass the public URL of the server:\n  npm run build:mobile https://shop.example');
  const { protocol, origin } = new URL(input);
  // Android and iOS block cleartext connections from apps.
  if (protocol !== 'https:') throw new ToolError(`${input} has to begin with https://`);
  return origin;
}

import { cpSync, existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildApp } from './build.mjs';
import { ToolError, ensureInstalled, root, reportError } from './bootstrap.mjs';
import { addPermissions } from './ios-permissions.mjs';
import { run } from './run.mjs';

try {
  const url = parseBackendUrl(process.argv[2] ?? process.env.PUBLIC_URL);
  const node = await ensureInstalled();
  await buildApp(node);
  copyApp(url);
  for (const platform of ['android', 'ios']) {
    if (!existsSync(join(root, platform))) await capacitor(node, 'add', platform);
    await capacitor(node, 'sync', platform);
  }
  updatePluginBuildFiles();
  setVersion();
  // On Android the plugins declare their own permissions.
  const plistPath = join(root, 'ios/App/App/Info.plist');
  writeFileSync(plistPath, addPermissions(readFileSync(plistPath, 'utf8')));
  console.log(`The apps for ${url} are ready to be built:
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

/** Copies the app and writes the backend URL into it. In a browser the app uses its own origin instead. */
function copyApp(url) {
  const [from, to] = [join(root, 'dist/app'), join(root, 'dist/mobile')];
  rmSync(to, { recursive: true, force: true });
  cpSync(from, to, { recursive: true });
  const page = readFileSync(join(to, 'index.html'), 'utf8');
  writeFileSync(
    join(to, 'index.html'),
    page.replace('<head>', `<head>\n    <meta name="backend" content="${url}" />`),
  );
}

/** Android Gradle Plugin 9 rejects the ProGuard file that some plugins still name, and deprecates the other method. */
function updatePluginBuildFiles() {
  const settings = readFileSync(join(root, 'android/capacitor.settings.gradle'), 'utf8');
  for (const [, folder] of settings.matchAll(/new File\('\.\.\/(.+)'\)/g)) {
    replaceInFile(`${folder}/build.gradle`, /'proguard-android\.txt'/, `'proguard-android-optimize.txt'`);
    replaceInFile(`${folder}/build.gradle`, /compileSdkVersion (?=project)/, 'compileSdk = ');
  }
}

/** Gives both apps the shop's version, which a required update is compared with. Stores want a rising number, too. */
function setVersion() {
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const number = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0);
  replaceInFile('android/app/build.gradle', /versionName ".*"/, `versionName "${version}"`);
  replaceInFile('android/app/build.gradle', /versionCode \d+/, `versionCode ${number}`);
  const xcode = 'ios/App/App.xcodeproj/project.pbxproj';
  replaceInFile(xcode, /MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${version};`);
  replaceInFile(xcode, /CURRENT_PROJECT_VERSION = .*;/g, `CURRENT_PROJECT_VERSION = ${number};`);
}

function replaceInFile(name, pattern, replacement) {
  const file = join(root, name);
  writeFileSync(file, readFileSync(file, 'utf8').replace(pattern, replacement));
}

async function capacitor(node, ...args) {
  const { ok, output } = await run(node, ['node_modules/@capacitor/cli/bin/capacitor', ...args]);
  if (!ok) throw new ToolError(`Capacitor could not ${args.join(' ')}:\n${output}`);
}

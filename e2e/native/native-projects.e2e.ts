import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { deepLinkPaths } from '#domain/links/deep-link';
import { version } from '../../package.json';
import { NativeProjects } from './native-projects.ts';

let projects: NativeProjects;
beforeAll(async () => {
  projects = await NativeProjects.create('files');
});

const listFiles = (folder: string, pattern: RegExp) =>
  readdirSync(join(projects.folder, folder), { recursive: true, encoding: 'utf8' })
    .filter(file => pattern.test(file))
    .map(file => join(folder, file));

/** Returns the first group of each match. */
const findAll = (text: string, pattern: RegExp) =>
  new Set([...text.matchAll(pattern)].map(([, group]) => group!));

it('Gradle accepts the build files of all plugins', () => {
  // Android Gradle Plugin 9 fails on this file before it compiles anything.
  const rejected = projects
    .readPluginBuildFiles()
    .filter(([, text]) => text.includes(`'proguard-android.txt'`));
  expect(rejected.map(([path]) => path)).toEqual([]);
});

it('every resource that the Android project refers to exists', () => {
  const resources = 'android/app/src/main/res';
  const text = [...listFiles(resources, /\.xml$/), 'android/app/src/main/AndroidManifest.xml']
    .map(file => projects.read(file))
    .join('\n');
  const defined = new Set([
    ...[...text.matchAll(/<(string|color|style) name="([^"]+)"/g)].map(([, type, name]) => `${type}/${name}`),
    ...listFiles(resources, /\/(drawable|mipmap|xml)[^/]*\/|^(drawable|mipmap|xml)/).map(file =>
      file.replace(/.*\/(drawable|mipmap|xml)[^/]*\/(.+)\..*/, '$1/$2'),
    ),
  ]);
  expect([...findAll(text, /@(\w+\/[\w.]+)/g)].filter(name => !defined.has(name))).toEqual([]);
});

it('every file and setting that the Xcode project refers to exists', () => {
  const xcode = projects.read('ios/App/App.xcodeproj/project.pbxproj');
  const files = findAll(xcode, /lastKnownFileType = .*?path = "?([^";]+)"?; sourceTree = "<group>"/g);
  expect(files).toContain('PrivacyInfo.xcprivacy');
  expect([...files].filter(file => !existsSync(join(projects.folder, 'ios/App/App', file)))).toEqual([]);

  const ids = findAll(xcode, /^\t\t(\w{24}) (?:\/\*.*\*\/ )?= \{/gm);
  expect([...findAll(xcode, /\b([\dA-F]{24})\b/g)].filter(id => !ids.has(id))).toEqual([]);

  const settings = findAll(projects.read('ios/App/App/Shop.xcconfig') + xcode, /^\s*(\w+) ?=/gm);
  const text = ['Info.plist', 'App.entitlements'].map(file => projects.read(`ios/App/App/${file}`)).join();
  const missing = [...findAll(text, /\$\((\w+)\)/g)].filter(name => !settings.has(name));
  expect(missing).toEqual(['EXECUTABLE_NAME']); // set by Xcode
});

it("both apps have the shop's name, id and version, which a required update is compared with", () => {
  const { id, name } = JSON.parse(readFileSync('mobile/app.json', 'utf8')) as Record<string, string>;
  expect(projects.readAndroidSettings()).toMatchObject({ appId: id, version });
  // Both files escape characters such as an apostrophe.
  const androidName = /app_name">(.*)</
    .exec(projects.read('android/app/src/main/res/values/shop.xml'))![1]!
    .replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code)))
    .replace(/\\(.)/g, '$1');
  expect(androidName).toBe(name);
  const xcodeSettings = projects.read('ios/App/App/Shop.xcconfig').replaceAll('$()', '').split('\n');
  for (const line of [`PRODUCT_BUNDLE_IDENTIFIER=${id}`, `SHOP_NAME=${name}`, `MARKETING_VERSION=${version}`])
    expect(xcodeSettings).toContain(line);
});

it("a second build keeps the owner's changes, and applies new sign-in accounts", async () => {
  const changed = ['android/app/build.gradle', 'ios/App/App/Info.plist'];
  for (const file of changed)
    writeFileSync(join(projects.folder, file), `${projects.read(file)}\n// own change`);
  await projects.update({
    iosClientId: '123-abc.apps.googleusercontent.com',
    facebook: { appId: '42', clientToken: 'token' },
  });
  for (const file of changed) expect(projects.read(file)).toContain('// own change');
  const settings = projects.read('ios/App/App/Shop.xcconfig');
  expect(settings).toContain('GOOGLE_URL_SCHEME=com.googleusercontent.apps.123-abc\n');
  expect(settings).toContain('FACEBOOK_URL_SCHEME=fb42\n');
});

it('the Android app opens every kind of shared link', () => {
  const paths = findAll(projects.read('android/app/src/main/AndroidManifest.xml'), /pathPrefix="(.+?)"/g);
  expect([...paths]).toEqual(deepLinkPaths);
});

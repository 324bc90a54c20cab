import { existsSync, readFileSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';

const readJson = (name: string): unknown => JSON.parse(readFileSync(name, 'utf8'));
const { id, name } = readJson('mobile/app.json') as { id: string; name: string };
const { dependencies } = readJson('package.json') as { dependencies: object };

/** Tests build the projects in another folder. */
const folder = process.env['NATIVE_PROJECTS'] ?? '.';

/**
 * Without an account at Firebase, an app is built without push notifications. Tests always build it so: Capacitor
 * writes the path from the iPhone project to this plugin into node_modules, where the real project needs its own.
 */
const pluginsFor = (firebaseAccount: string) =>
  Object.keys(dependencies)
    .filter(packageName => packageName.startsWith('@cap'))
    .filter(
      plugin =>
        plugin !== '@capacitor-firebase/messaging' || existsSync(`${folder}/mobile/${firebaseAccount}`),
    );

const config: CapacitorConfig = {
  appId: id,
  appName: name,
  // The same build as in the browser; `npm run build:mobile` writes the backend URL into it.
  webDir: `${folder}/dist/mobile`,
  android: {
    path: `${folder}/android`,
    // With the newer bridge, a delivery agent's position stops after five minutes in the background.
    useLegacyBridge: true,
    includePlugins: pluginsFor('google-services.json'),
  },
  ios: {
    path: `${folder}/ios`,
    includePlugins: pluginsFor('GoogleService-Info.plist'),
  },
  plugins: {
    // An upper limit: the app hides the splash screen as soon as it runs, and shows its own until the first page has rendered.
    SplashScreen: { launchShowDuration: 10_000 },
    // An update that has not started after this time is replaced with the version from the store, and not tried again.
    LiveUpdate: { readyTimeout: 30_000, autoBlockRolledBackBundles: true, autoDeleteBundles: true },
    FirebaseMessaging: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
  // Two packages whose folders have the same name would otherwise be the same to Xcode.
  experimental: { ios: { spm: { packageOptions: { '@capacitor-firebase/messaging': { symlink: true } } } } },
};

export default config;

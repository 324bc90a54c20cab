import { createHash } from 'node:crypto';
import type { AndroidPhone } from './android-phone.ts';

/** Rejects a plugin call, as `call.reject` does. The app can catch it. */
export class Rejection extends Error {
  readonly code: string | undefined;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

const MANIFEST = 'capawesome-live-update-manifest.json';

/** The call is answered later, and more than once. */
export const KEPT_ALIVE = Symbol('kept alive');

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each method has options of its own
type Method = (phone: AndroidPhone, options: any, callbackId: string) => unknown;

/**
 * The plugin methods that the app calls, as their Android sources implement them. Any other error than a `Rejection`
 * is an exception in native code, which ends the app.
 */
export const plugins: Record<string, Record<string, Method>> = {
  App: {
    exitApp: phone => void (phone.isClosed = true),
    getInfo: ({ project }) => ({ id: project.appId, name: 'App', build: '1', version: project.version }),
  },
  BackgroundGeolocation: {
    start(phone, _options, callbackId) {
      if (phone.askFor('location') !== 'granted')
        throw new Rejection('User denied location permission', 'NOT_AUTHORIZED');
      if (phone.positionWatcher) throw new Rejection('Service already started', 'ALREADY_STARTED');
      phone.positionWatcher = callbackId;
      return KEPT_ALIVE;
    },
    stop: phone => void (phone.positionWatcher = undefined),
    openSettings: phone => void phone.allowLocationInSettings(),
  },
  Browser: {
    open: (phone, { url }) => phone.openTab(url),
    close: phone => phone.closeTab(),
  },
  Camera: {
    takePhoto: phone => toMedia(takePicture(phone)),
    chooseFromGallery: phone => ({ results: [toMedia(takePicture(phone))] }),
  },
  CapacitorHttp: {
    post: async (_phone, { url, headers, data }) => {
      const { status } = await fetch(url, { method: 'POST', headers, body: JSON.stringify(data) });
      return { status };
    },
  },
  Device: {
    getId: () => ({ identifier: '9774d56d682e549c' }),
    getInfo: () => ({ model: 'Pixel 7', manufacturer: 'Google', platform: 'android', osVersion: '16' }),
  },
  FirebaseMessaging: {
    checkPermissions: phone => ({ receive: phone.permissions.notifications }),
    requestPermissions: phone => ({ receive: phone.askFor('notifications') }),
    getToken({ project }) {
      if (!project.hasFirebase) throw new Rejection('Default FirebaseApp is not initialized');
      return { token: 'fcm-token' };
    },
  },
  Filesystem: {
    writeFile(phone, { path, data, directory, recursive }) {
      if (directory === 'DOCUMENTS' && phone.androidVersion <= 10) requireDocumentsFolder(phone, recursive);
      const { files } = phone;
      const file = `/${directory}/${path}`;
      files.set(file, Buffer.from(data, 'base64'));
      return { uri: `file://${file}` };
    },
  },
  Geolocation: {
    checkPermissions(phone) {
      requireLocationServices(phone);
      return locationPermission(phone);
    },
    requestPermissions(phone) {
      requireLocationServices(phone);
      phone.askFor('location');
      return locationPermission(phone);
    },
    getCurrentPosition(phone) {
      if (phone.askFor('location') !== 'granted')
        throw new Rejection('Location permission request was denied.', 'OS-PLUG-GLOC-0003');
      phone.isLocationOn = true; // Google Play services offer to switch it on, and the user agrees
      return { timestamp: Date.now(), coords: phone.position };
    },
  },
  Haptics: { vibrate: () => undefined },
  LiveUpdate: {
    ready: phone => void (phone.isReleaseConfirmed = true),
    getBlockedBundles: () => ({ bundleIds: [] }),
    getCurrentBundle: ({ releaseId }) => ({ bundleId: releaseId ?? null }),
    getDownloadedBundles: ({ releases }) => ({ bundleIds: [...releases.keys()] }),
    downloadBundle: async (phone, { bundleId, url }) =>
      void phone.releases.set(bundleId, await downloadRelease(phone, url)),
    setNextBundle(phone, { bundleId }) {
      phone.releaseId = bundleId;
      phone.lastReleaseId = bundleId;
      phone.isReleaseConfirmed = false; // so far, only the running build has reported its start
    },
    reset: phone => void (phone.releaseId = undefined),
    reload: phone => phone.reload(),
  },
  Preferences: {
    get: ({ preferences }, { key }) => ({ value: preferences.get(key) ?? null }),
    set: ({ preferences }, { key, value }) => void preferences.set(key, value),
    remove: ({ preferences }, { key }) => void preferences.delete(key),
    keys: ({ preferences }) => ({ keys: [...preferences.keys()] }),
  },
  ScreenOrientation: { lock: () => undefined },
  Share: {
    share({ shared }, content) {
      if (!content.text && !content.url && !content.files?.length)
        throw new Rejection('Must provide a URL or Message or files');
      shared.push(content);
      return { activityType: '' };
    },
  },
  SocialLogin: {
    initialize(phone, { apple, google, facebook }) {
      if (apple && !apple.clientId) throw new Rejection('apple.android.clientId is null or empty');
      if (apple && !apple.redirectUrl) throw new Rejection('apple.android.redirectUrl is null or empty');
      if (google && !google.webClientId) throw new Rejection('google.clientId is null or empty');
      if (facebook && !facebook.appId) throw new Rejection('facebook.appId is null or empty');
      if (facebook && !facebook.clientToken) throw new Rejection('facebook.clientToken is null or empty');
      phone.signInProviders = { apple, google, facebook };
    },
    login(phone, { provider, options }) {
      if (!phone.signInProviders[provider]) throw new Rejection(`Cannot find provider '${provider}'.`);
      if (provider === 'google' && options.scopes)
        throw new Rejection('You CANNOT use scopes without modifying the main activity.');
      phone.signedInWith = provider;
      return { provider, result: { responseType: 'online', idToken: 'token', profile: {} } };
    },
  },
  SplashScreen: { hide: phone => void (phone.isSplashVisible = false) },
  StatusBar: {
    // "DARK" means a dark background.
    setStyle: (phone, { style }) => void (phone.statusBarText = style === 'DARK' ? 'light' : 'dark'),
    // Has no effect since Android 15, where the page shows behind the status bar.
    setBackgroundColor: () => undefined,
  },
};

/** Downloads the files that the packed app does not have, and compares their checksums. */
async function downloadRelease(phone: AndroidPhone, url: string): Promise<Map<string, Buffer>> {
  const download = async (href: string) => {
    const response = await fetch(`${url}?${new URLSearchParams({ href }).toString()}`);
    const content = Buffer.from(await response.arrayBuffer());
    if (!response.ok) throw new Rejection('Bundle could not be downloaded.');
    if (createHash('sha256').update(content).digest('hex') !== response.headers.get('X-Checksum'))
      throw new Rejection('Checksum mismatch.');
    return content;
  };
  const parse = (manifest: Buffer) => JSON.parse(String(manifest)) as { href: string; checksum: string }[];
  const packed = new Set(parse(phone.readFile(`/${MANIFEST}`)!).map(({ checksum }) => checksum));
  const files = new Map<string, Buffer>();
  for (const { href, checksum } of parse(await download(MANIFEST)))
    files.set(href, packed.has(checksum) ? phone.readFile(`/${href}`)! : await download(href));
  return files;
}

function takePicture({ picture, files, isCameraAllowed }: AndroidPhone): string {
  if (!isCameraAllowed) throw new Rejection("Couldn't access camera.", 'OS-PLUG-CAMR-0003');
  if (!picture) throw new Rejection('User cancelled', 'OS-PLUG-CAMR-0006');
  const file = `/CACHE/${files.size}.jpeg`;
  files.set(file, picture);
  return file;
}

const toMedia = (file: string) => ({
  uri: `file://${file}`,
  webPath: `https://localhost/_capacitor_file_${file}`,
});

/** Later versions of Android create the folder themselves, and need no permission to write to it. */
function requireDocumentsFolder(phone: AndroidPhone, isCreated: boolean): void {
  if (!phone.project.permissions.has('WRITE_EXTERNAL_STORAGE'))
    throw new Rejection('Missing the following permissions in AndroidManifest.xml');
  if (phone.askFor('storage') !== 'granted')
    throw new Rejection('Unable to do file operation, user denied permission request.', 'OS-PLUG-FILE-0007');
  if (!isCreated) throw new Rejection('Missing parent directory', 'OS-PLUG-FILE-0011');
}

function requireLocationServices({ isLocationOn }: AndroidPhone): void {
  if (!isLocationOn) throw new Rejection('Location services are not enabled.', 'OS-PLUG-GLOC-0007');
}

const locationPermission = ({ permissions: { location } }: AndroidPhone) => ({
  location,
  coarseLocation: location,
});

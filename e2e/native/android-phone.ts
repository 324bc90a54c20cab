import { existsSync, readFileSync } from 'node:fs';
import { extname } from 'node:path';
import { devices, type Browser, type CDPSession, type Page } from 'playwright-core';
import { expect } from 'vitest';
import { readPluginHeaders, type PluginHeader } from './plugin-headers.ts';
import { KEPT_ALIVE, plugins, Rejection } from './plugins.ts';
import type { AndroidSettings, NativeProjects } from './native-projects.ts';

/** Capacitor serves the app from this origin on Android. */
const ORIGIN = 'https://localhost';
const FILE_PATH = '/_capacitor_file_';
const PUSH_PACKAGE = '@capacitor-firebase/messaging';
const CAPACITOR_FOLDER = 'node_modules/@capacitor/android/capacitor/src/main';
const CONTENT_TYPES: Record<string, string> = { '.css': 'text/css', '.js': 'text/javascript' };

/** Capacitor keeps these events until the page listens for them. It drops all others. */
const RETAINED_EVENTS = ['appUrlOpen', 'backButton', 'notificationActionPerformed', 'tokenReceived'];

type Permission = 'prompt' | 'granted' | 'denied';
type PermissionName = 'location' | 'notifications' | 'storage';

interface PluginCall {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: Record<string, string>;
}

/**
 * An Android phone with the app of an Android project. Chromium runs its web page together with Capacitor's own
 * script, and this class stands in for the native side: the web view's file server, the plugins and the system.
 */
export class AndroidPhone {
  readonly project: AndroidSettings;
  androidVersion = 16;
  /** The plugin call that ended the app, with its error. */
  crash: string | undefined;
  isClosed = false;
  isSplashVisible = true;
  statusBarText: 'light' | 'dark' = 'dark';
  isLocationOn = true;
  position = { latitude: 9.9312, longitude: 76.2673 };
  isCameraAllowed = true;
  /** What the camera or the gallery returns. Without it, the user cancels. */
  picture: Buffer | undefined;
  /** The user grants every permission that the app asks for. */
  readonly permissions: Record<PermissionName, Permission> = {
    location: 'prompt',
    notifications: 'prompt',
    storage: 'prompt',
  };
  readonly preferences = new Map([['appLang', '"en"']]);
  readonly files = new Map<string, Buffer>();
  /** What the app has handed to the share sheet. */
  readonly shared: object[] = [];
  /** Links that the system has opened in another app, such as the dialer. */
  readonly openedLinks: string[] = [];
  /** Whether the packed app is an older build than the server's. */
  isOutdated = false;
  /** The updates that the app has downloaded, by their ids, with their files. */
  readonly releases = new Map<string, Map<string, Buffer>>();
  /** The update that runs, or will after a reload. Without it, the phone runs the packed app. */
  releaseId: string | undefined;
  /** The release that was started last, even if the app has left it since. */
  lastReleaseId: string | undefined;
  /** Replaces the scripts of an update. */
  releaseScript: string | undefined;
  /** Whether the update has reported its start. Otherwise the phone would go back to the packed app. */
  isReleaseConfirmed = false;
  signInProviders: Record<string, unknown> = {};
  signedInWith: string | undefined;
  /** The call that receives positions while the app is in the background. */
  positionWatcher: string | undefined;
  /** What the app has logged as errors. */
  readonly errors: string[] = [];
  /** The page in the browser tab on top of the app. */
  tab: Page | undefined;
  page!: Page;

  private readonly browser: Browser;
  private readonly backendUrl: string;
  private readonly assetsFolder: string;
  private readonly listeners = new Map<string, string[]>();
  private readonly retained = new Map<string, object[]>();

  constructor(browser: Browser, backendUrl: string, projects: NativeProjects) {
    this.browser = browser;
    this.backendUrl = backendUrl;
    this.assetsFolder = projects.assetsFolder;
    this.project = projects.readAndroidSettings();
  }

  /** Starts the app and waits for its first screen. */
  async start(): Promise<Page> {
    const device = { ...devices['Pixel 7'], locale: 'en-IN', timezoneId: 'Asia/Kolkata' };
    const context = await this.browser.newContext(device);
    context.setDefaultTimeout(30_000);
    await context.exposeFunction('callNative', (message: string) => this.receive(message));
    await context.addInitScript(buildRuntimeScript(this.assetsFolder, this.project));
    this.page = await context.newPage();
    this.page.on('console', message => void (message.type() === 'error' && this.errors.push(message.text())));
    await this.takeOverNavigation(await context.newCDPSession(this.page));
    await this.page.goto(ORIGIN);
    await this.page.getByRole('button', { name: 'menu' }).first().waitFor();
    return this.page;
  }

  async reload(): Promise<void> {
    this.isReleaseConfirmed = false;
    this.listeners.clear();
    await this.page.goto(ORIGIN, { waitUntil: 'commit' });
  }

  async close(): Promise<void> {
    await this.closeTab();
    await this.page.context().close();
  }

  /** Returns the permission, after asking the user if they have not decided yet. */
  askFor(name: PermissionName): Permission {
    if (this.permissions[name] === 'prompt') this.permissions[name] = 'granted';
    return this.permissions[name];
  }

  /** The user allows the app to use the location, and returns to it. */
  async allowLocationInSettings(): Promise<void> {
    await this.setHidden(true);
    this.permissions.location = 'granted';
    await this.setHidden(false);
  }

  /** Like a phone, does not wait until the page has loaded. The user or the app may close the tab before that. */
  async openTab(url: string): Promise<void> {
    this.tab = await (await this.browser.newContext(devices['Pixel 7'])).newPage();
    void this.tab.goto(url).catch(() => undefined);
  }

  async closeTab(): Promise<void> {
    await this.tab?.context().close();
    this.tab = undefined;
  }

  /** Presses the back button or makes the back gesture, once the app handles it. Ionic waits until the page is idle. */
  async pressBack(): Promise<void> {
    await expect.poll(() => this.listeners.get('App.backButton')).toHaveLength(1);
    await this.emit('App', 'backButton', { canGoBack: true });
    await this.page.evaluate(`Capacitor.triggerEvent('backbutton', 'document')`);
  }

  /** Reports a position after another app has covered this one for so long that the web page has no network. */
  async moveInBackground(latitude: number, longitude: number): Promise<void> {
    await this.setHidden(true);
    await this.page.context().setOffline(true);
    await this.respond({ callbackId: this.positionWatcher, success: true, data: { latitude, longitude } });
    await this.setHidden(false);
  }

  async emit(pluginId: string, event: string, data: object): Promise<void> {
    const key = `${pluginId}.${event}`;
    const callbackIds = this.listeners.get(key) ?? [];
    if (!callbackIds.length && RETAINED_EVENTS.includes(event))
      this.retained.set(key, [...(this.retained.get(key) ?? []), data]);
    for (const callbackId of callbackIds) await this.respond({ callbackId, success: true, data });
  }

  private async receive(message: string): Promise<void> {
    const call = JSON.parse(message) as PluginCall;
    if (this.crash || !call.pluginId) return; // without a plugin it is a script error, which Capacitor only logs
    if (call.methodName === 'addListener') return this.addListener(call);
    if (call.methodName === 'removeListener') return this.removeListeners(call, call.options['callbackId']);
    if (call.methodName === 'removeAllListeners') this.removeListeners(call);
    else return this.callPlugin(call);
    await this.respond({ callbackId: call.callbackId, success: true });
  }

  private async callPlugin({ callbackId, pluginId, methodName, options }: PluginCall): Promise<void> {
    const name = `${pluginId}.${methodName}`;
    try {
      const method = plugins[pluginId]?.[methodName];
      if (!method) throw new Error('Add this method to plugins.ts');
      const data = await method(this, options, callbackId);
      if (data !== KEPT_ALIVE) await this.respond({ callbackId, success: true, data });
    } catch (error) {
      const { message } = error as Error;
      if (error instanceof Rejection)
        return this.respond({ callbackId, success: false, error: { message, code: error.code } });
      this.crash = `${name}: ${message}`;
      await this.page.goto('about:blank');
    }
  }

  private async addListener({ pluginId, options, callbackId }: PluginCall): Promise<void> {
    const key = `${pluginId}.${options['eventName']}`;
    this.listeners.set(key, [...(this.listeners.get(key) ?? []), callbackId]);
    const events = this.retained.get(key) ?? [];
    this.retained.delete(key);
    for (const data of events) await this.respond({ callbackId, success: true, data });
  }

  private removeListeners({ pluginId }: PluginCall, removedId?: string): void {
    for (const [key, callbackIds] of this.listeners)
      if (key.startsWith(`${pluginId}.`))
        this.listeners.set(key, removedId ? callbackIds.filter(callbackId => callbackId !== removedId) : []);
  }

  private async respond(result: object): Promise<void> {
    // The page may have been closed or reloaded in the meantime.
    await this.page
      .evaluate(`window.Capacitor?.fromNative(${JSON.stringify(result)})`)
      .catch(() => undefined);
  }

  private async setHidden(isHidden: boolean): Promise<void> {
    await this.page
      .evaluate(`Object.defineProperty(document, 'hidden', { value: ${isHidden}, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'))`);
  }

  /** Serves the app's files, and opens links to other sites outside of the app. */
  private async takeOverNavigation(devTools: CDPSession): Promise<void> {
    const { frameTree } = await devTools.send('Page.getFrameTree');
    devTools.on('Fetch.requestPaused', ({ requestId, request: { url }, frameId, resourceType }) => {
      const isPage = resourceType === 'Document' && frameId === frameTree.frame.id;
      const respond = () => {
        if (url.startsWith(`${ORIGIN}/`)) {
          if (isPage) this.listeners.clear();
          return devTools.send('Fetch.fulfillRequest', { requestId, ...this.serve(new URL(url).pathname) });
        }
        if (!isPage) return devTools.send('Fetch.continueRequest', { requestId });
        this.openedLinks.push(url);
        return devTools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      };
      respond().catch(() => undefined); // the page has been closed
    });
    devTools.on('Page.frameRequestedNavigation', ({ url }) => {
      if (!url.startsWith('http')) this.openedLinks.push(url); // tel: and the like cause no request
    });
    await devTools.send('Page.enable');
    await devTools.send('Fetch.enable', {
      patterns: [{ urlPattern: `${ORIGIN}/*` }, { resourceType: 'Document' }],
    });
  }

  private serve(path: string) {
    const body = this.readFile(path);
    const contentType = isRoute(path) ? 'text/html' : (CONTENT_TYPES[extname(path)] ?? '');
    return {
      responseCode: body ? 200 : 404,
      responseHeaders: [{ name: 'Content-Type', value: contentType }],
      body: body?.toString('base64'),
    };
  }

  /** Reads a file of the app, or one that a plugin has written. */
  readFile(path: string): Buffer | undefined {
    if (path.startsWith(FILE_PATH)) return this.files.get(path.slice(FILE_PATH.length));
    const name = isRoute(path) ? '/index.html' : path;
    const file = `${this.assetsFolder}public${name}`;
    const release = this.releases.get(this.releaseId ?? '');
    if (release ? !release.has(name.slice(1)) : !existsSync(file)) return undefined;
    if (release && this.releaseScript !== undefined && path.endsWith('.js'))
      return Buffer.from(this.releaseScript);
    const content = release?.get(name.slice(1)) ?? readFileSync(file);
    if (!isRoute(path)) return content;
    // The app was built for the shop's public URL.
    const page = String(content).replace(/(?<=<meta name="backend" content=").*?(?=")/, this.backendUrl);
    const isOld = this.isOutdated && !release;
    return Buffer.from(isOld ? page.replace(/(?<=<meta name="release" content=").*?(?=")/, 'older') : page);
  }
}

/** Capacitor answers every path without an extension with the start page, where the app's router takes over. */
const isRoute = (path: string) => !path.split('/').at(-1)!.includes('.');

/** Builds the script that Capacitor runs before those of the page. */
function buildRuntimeScript(assetsFolder: string, { hasFirebase }: AndroidSettings): string {
  const installed = JSON.parse(readFileSync(`${assetsFolder}capacitor.plugins.json`, 'utf8')) as {
    pkg: string;
  }[];
  // Without a Firebase account, an app may be built without this plugin.
  const packages = new Set([...installed.map(({ pkg }) => pkg), ...(hasFirebase ? [PUSH_PACKAGE] : [])]);
  const folders = [...packages].map(name => `node_modules/${name}/android/src/main`);
  const headers = [`${CAPACITOR_FOLDER}/java/com/getcapacitor/plugin`, ...folders].flatMap(readPluginHeaders);
  return `if (location.origin === '${ORIGIN}' && window === top) {
    window.androidBridge = { postMessage: message => void callNative(message) };
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
    window.CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: false };
    window.WEBVIEW_SERVER_URL = '${ORIGIN}';
    ${readFileSync(`${CAPACITOR_FOLDER}/assets/native-bridge.js`, 'utf8')}
    ${headers.map(buildPluginScript).join('\n')}
    window.Capacitor.PluginHeaders = ${JSON.stringify(headers)};
    window.open = url => void (location.href = url); // a web view has a single window
  }`;
}

const buildPluginScript = ({ name, methods }: PluginHeader) => `
  Capacitor.Plugins.${name} = {
    addListener: (event, callback) => Capacitor.addListener('${name}', event, callback),
    ${methods
      .filter(({ rtype }) => rtype)
      .map(({ name: method, rtype }) => {
        const send = rtype === 'promise' ? 'nativePromise' : 'nativeCallback';
        return `${method}: (...args) => Capacitor.${send}('${name}', '${method}', ...args),`;
      })
      .join('\n')}
  };`;

import { cpSync, existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { SignInAccounts } from '../../tools/mobile/apply-shop.ts';
import { updateProjects } from '../../tools/mobile/update-projects.ts';

/** The projects `android` and `ios` in a folder of their own, so that tests do not change those that are published. */
export class NativeProjects {
  readonly folder: string;
  /** The web app and the plugin list, as they are packed into the Android app. */
  readonly assetsFolder: string;

  constructor(folder: string) {
    this.folder = folder;
    this.assetsFolder = `${folder}/android/app/src/main/assets/`;
  }

  /** Copies the projects, and does what `npm run build:mobile` does after it has built the web app. */
  static async create(name: string): Promise<NativeProjects> {
    const projects = new NativeProjects(`dist/native-tests/${name}`);
    rmSync(projects.folder, { recursive: true, force: true });
    const isKept = (path: string) => !/\/(assets|build|public|\.gradle|symlinks)$/.test(path);
    for (const project of ['android', 'ios'])
      cpSync(project, join(projects.folder, project), { recursive: true, filter: isKept });
    await projects.update();
    return projects;
  }

  async update(accounts: SignInAccounts = {}): Promise<void> {
    await updateProjects(this.folder, 'https://shop.example', accounts);
  }

  read(path: string): string {
    return readFileSync(join(this.folder, path), 'utf8');
  }

  /** Reads the settings of the Android project that change how the plugins behave. */
  readAndroidSettings() {
    const [, appId, version] =
      /applicationId=(.*)\nversionName=(.*)/.exec(this.read('android/shop.properties')) ?? [];
    const manifest = this.read('android/app/src/main/AndroidManifest.xml');
    const permissions = new Set(
      Array.from(manifest.matchAll(/"android\.permission\.(\w+)"/g), ([, name]) => name),
    );
    const hasFirebase = existsSync(`${this.folder}/android/app/google-services.json`);
    return { appId, version, permissions, hasFirebase };
  }

  /** Returns the path and text of each installed plugin's Android build file. */
  readPluginBuildFiles(): [path: string, text: string][] {
    const folders = this.read('android/capacitor.settings.gradle').matchAll(/new File\('(.+)'\)/g);
    return [...folders].map(([, folder]) => {
      const path = join(this.folder, 'android', folder!, 'build.gradle');
      return [path, readFileSync(path, 'utf8')];
    });
  }
}

export type AndroidSettings = ReturnType<NativeProjects['readAndroidSettings']>;

import { registerPlugin } from '@capacitor/core';
import type {
  GetOptions,
  GetResult,
  KeysResult,
  PreferencesPlugin,
  RemoveOptions,
  SetOptions,
} from '@capacitor/preferences';
import { PreferencesWeb } from '@capacitor/preferences/dist/esm/web';

/**
 * Keeps the values that do not fit into a full browser storage until the page is closed. A sign-in or a checkout would
 * stop half-way without them.
 */
class BrowserPreferences extends PreferencesWeb {
  private readonly unsaved = new Map<string, string>();

  override async get({ key }: GetOptions): Promise<GetResult> {
    return { value: this.unsaved.get(key) ?? (await super.get({ key })).value };
  }

  override async set({ key, value }: SetOptions): Promise<void> {
    try {
      await super.set({ key, value });
      this.unsaved.delete(key);
    } catch (error) {
      console.warn('preferences', key, error);
      this.unsaved.set(key, value);
    }
  }

  override async remove({ key }: RemoveOptions): Promise<void> {
    this.unsaved.delete(key);
    await super.remove({ key });
  }

  override async keys(): Promise<KeysResult> {
    const { keys } = await super.keys();
    return { keys: [...new Set([...keys, ...this.unsaved.keys()])] };
  }
}

/**
 * The device's key-value storage. Registered here instead of by the package, which would load its browser version
 * with a separate request, and the whole app would wait for that.
 */
export const Preferences = registerPlugin<PreferencesPlugin>('Preferences', {
  web: new BrowserPreferences(),
});

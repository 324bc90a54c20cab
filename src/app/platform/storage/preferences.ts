import { registerPlugin } from '@capacitor/core';
import type { PreferencesPlugin } from '@capacitor/preferences';
import { PreferencesWeb } from '@capacitor/preferences/dist/esm/web';

/**
 * The device's key-value storage. Registered here instead of by the package, which would load its browser version
 * with a separate request, and the whole app would wait for that.
 */
export const Preferences = registerPlugin<PreferencesPlugin>('Preferences', { web: new PreferencesWeb() });

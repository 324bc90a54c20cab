import { existsSync, readFileSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';

const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: object };
const hasFirebase = existsSync('android/app/google-services.json');

const config: CapacitorConfig = {
  appId: 'com.example.velmora',
  appName: 'Velmora',
  // The same build as in the browser; `npm run build:mobile` writes the backend URL into it.
  webDir: 'dist/mobile',
  // With the newer bridge, a delivery agent's position stops after five minutes in the background.
  android: {
    useLegacyBridge: true,
    // Without a Firebase account, registering for push notifications would crash the app.
    includePlugins: Object.keys(dependencies).filter(
      name => hasFirebase || name !== '@capacitor/push-notifications',
    ),
  },
  plugins: {
    // An upper limit: the app hides the splash screen as soon as it runs, and shows its own until the first page has rendered.
    SplashScreen: { launchShowDuration: 10_000 },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};

export default config;

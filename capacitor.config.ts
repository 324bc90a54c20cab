import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.example.velmora',
  appName: 'Velmora',
  // The same build as in the browser; `npm run build:mobile` writes the backend URL into it.
  webDir: 'dist/mobile',
  // With the newer bridge, a delivery agent's position stops after five minutes in the background.
  android: { useLegacyBridge: true },
  plugins: {
    // An upper limit: the app hides the splash screen as soon as its first page has rendered.
    SplashScreen: { launchShowDuration: 10_000, launchFadeOutDuration: 200 },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};

export default config;

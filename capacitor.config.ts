import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.example.velmora',
  appName: 'Velmora',
  // The same build as in the browser; `npm run phones` writes the backend's address into it.
  webDir: 'dist/phones',
  plugins: {
    // The first screen hides it earlier.
    SplashScreen: { launchShowDuration: 10_000, launchFadeOutDuration: 200 },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};

export default config;

import { Haptics } from '@capacitor/haptics';

/** Gives haptic feedback, if the device supports it. */
export const vibrate = (): void => void Haptics.vibrate({ duration: 100 }).catch(() => undefined);

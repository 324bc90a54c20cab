import { Haptics } from '@capacitor/haptics';

/** The phone says by itself that it has noticed, where it can. */
export const vibrate = (): void => void Haptics.vibrate({ duration: 100 }).catch(() => undefined);

import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Shows a gateway's checkout in a browser tab. Gateways do not work reliably inside a web view. */
@Service()
export class CheckoutBrowser {
  private tab: Window | null = null;

  /** `onClosed` runs only on phones. A browser cannot tell: `closed` also turns true when the page isolates itself. */
  async open(url: string, onClosed: () => void): Promise<void> {
    if (!Capacitor.isNativePlatform()) {
      this.tab?.close();
      this.tab = window.open(url, '_blank');
      return;
    }
    const { Browser } = await import('@capacitor/browser');
    await Browser.removeAllListeners();
    await Browser.addListener('browserFinished', onClosed);
    await Browser.open({ url });
  }

  async close(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return this.tab?.close();
    const { Browser } = await import('@capacitor/browser');
    await Browser.removeAllListeners();
    await Browser.close().catch(() => {}); // iOS rejects if the tab is already closed
  }
}

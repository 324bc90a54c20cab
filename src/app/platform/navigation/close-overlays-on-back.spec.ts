import { TestBed } from '@angular/core/testing';
import PaymentWaitingPage from '#app/pages/user/payment-waiting/payment-waiting.page';
import { ModalController } from '#app/platform/ionic';
import { closeOverlaysOnBack } from './close-overlays-on-back.ts';

it('the back button closes a sheet that has a close button but no header', async () => {
  document.body.innerHTML = '<ion-app></ion-app>';
  closeOverlaysOnBack();
  const sheet = await TestBed.inject(ModalController).create({
    component: PaymentWaitingPage,
    backdropDismiss: false,
    animated: false,
  });
  await sheet.present();
  const handlers: { priority: number; handle: (next: () => void) => void }[] = [];
  const register = (priority: number, handle: (next: () => void) => void) =>
    handlers.push({ priority, handle });
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  // Ionic runs only the one with the highest priority.
  handlers.sort((one, other) => other.priority - one.priority)[0]!.handle(() => undefined);
  await sheet.onDidDismiss();
});

import { TestBed } from '@angular/core/testing';
import { AlertController, LoadingController } from '#app/platform/ionic';
import { restoreAriaAfterOverlays } from './restore-aria.ts';

it('removes aria-hidden from the pages when two overlays close at once', async () => {
  document.body.innerHTML = '<ion-app><ion-router-outlet></ion-router-outlet></ion-app>';
  const screens = document.querySelector('ion-router-outlet')!;
  restoreAriaAfterOverlays();
  const alert = await TestBed.inject(AlertController).create({ animated: false });
  const loading = await TestBed.inject(LoadingController).create({ animated: false });
  await alert.present();
  await loading.present();
  expect(screens.ariaHidden).toBe('true');
  await Promise.all([loading.dismiss(), alert.dismiss()]);
  await vi.waitFor(() => expect(screens.ariaHidden).toBeNull());
});

import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import type { BannerLink } from '#domain/links/banner-link';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { BannerLinks } from '../widgets/banner-links.ts';
import { NotificationTaps } from './notification-taps.ts';

/** Starts to listen for taps, after the user has refused notifications. */
async function listen() {
  let tap!: (link: BannerLink) => void;
  const push = {
    requestPermission: async () => false,
    onTap: async (handler: typeof tap) => void (tap = handler),
  };
  const bannerLink = vi.fn();
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'order-chat', loadComponent: () => new Promise<never>(() => {}) }])],
  });
  TestBed.overrideProvider(PushMessaging, { useValue: push });
  TestBed.overrideProvider(BannerLinks, { useValue: { bannerLink } });
  await TestBed.inject(NotificationTaps).checkForNotificationPermissions();
  const waitForLink = (link: BannerLink) =>
    vi.waitFor(() => expect(bannerLink).toHaveBeenCalledExactlyOnceWith({ link }, 'notification'));
  return { tap, waitForLink };
}

it('opens a tapped notification also if the user refused them at first, and allowed them later', async () => {
  const { tap, waitForLink } = await listen();
  tap({ type: 'adminMsg' });
  await waitForLink({ type: 'adminMsg' });
});

it("keeps an order's chat open when its notification is tapped, but not for another order", async () => {
  const { tap, waitForLink } = await listen();
  const componentProps = { orderDocId: 'o9', orderId: 9, userId: 'asha' };
  void TestBed.inject(ModalPages).open('order-chat', { componentProps });
  for (const id of ['9', '8']) tap({ type: 'adminOrderMsg', ids: [id] });
  await waitForLink({ type: 'adminOrderMsg', ids: ['8'] });
});

import { TestBed } from '@angular/core/testing';
import type { BannerLink } from '#domain/links/banner-link';
import { PushMessaging } from '#app/platform/device/push-messaging';
import { BannerLinks } from '../widgets/banner-links.ts';
import { NotificationTaps } from './notification-taps.ts';

it('opens a tapped notification also if the user refused them at first, and allowed them later', async () => {
  let tap!: (link: BannerLink) => void;
  const push = {
    requestPermission: async () => false,
    onTap: async (handler: typeof tap) => void (tap = handler),
  };
  const bannerLink = vi.fn();
  TestBed.overrideProvider(PushMessaging, { useValue: push });
  TestBed.overrideProvider(BannerLinks, { useValue: { bannerLink } });
  await TestBed.inject(NotificationTaps).checkForNotificationPermissions();
  tap({ type: 'adminMsg' });
  await vi.waitFor(() =>
    expect(bannerLink).toHaveBeenCalledWith({ link: { type: 'adminMsg' } }, 'notification'),
  );
});

import type { EnvironmentConfig } from '#domain/config/environment';
import { toSafeExternalUrl } from '#domain/links/external-url';
import type { StoreSettings } from '#domain/settings/store-settings';
import { internationalNumber } from '#domain/user/phone-number';

/** Returns the shop's configured social media links. */
export const socialLinks = (
  { facebookUrl, instagramUrl, youtubeUrl, whatsappNumber }: Partial<StoreSettings>,
  { whatsappChat, defaultCountryCode }: Pick<EnvironmentConfig, 'whatsappChat' | 'defaultCountryCode'>,
) =>
  [
    { name: 'Facebook', icon: 'logo-facebook', href: toSafeExternalUrl(facebookUrl) },
    { name: 'Instagram', icon: 'logo-instagram', href: toSafeExternalUrl(instagramUrl) },
    { name: 'YouTube', icon: 'logo-youtube', href: toSafeExternalUrl(youtubeUrl) },
    {
      name: 'WhatsApp',
      icon: 'logo-whatsapp',
      href: whatsappNumber && whatsappChat + internationalNumber(whatsappNumber, defaultCountryCode),
    },
  ].filter(({ href }) => href);

import { copyFile, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import sharp from 'sharp';
import type { EnvironmentConfig } from '#domain/config/environment';
import packageJson from '../../package.json' with { type: 'json' };
import shop from '../../mobile/app.json' with { type: 'json' };

export type SignInAccounts = Partial<Pick<EnvironmentConfig, 'iosClientId' | 'facebook'>>;

/** Applies the values of the folder `mobile` to the projects `android` and `ios` in a folder. */
export async function applyShop(folder: string, host: string, accounts: SignInAccounts): Promise<void> {
  const { version } = packageJson;
  // A store accepts an upload only if its number is higher than the last one's.
  const buildNumber = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0);
  const files = {
    'android/shop.properties': toLines({
      applicationId: shop.id,
      versionName: version,
      versionCode: buildNumber,
    }),
    'android/app/src/main/res/values/shop.xml': `<?xml version="1.0" encoding="utf-8"?>
<resources>
    <string name="app_name">${toAndroidText(shop.name)}</string>
    <string name="shop_host">${host}</string>
    <color name="shop">${shop.color}</color>
</resources>
`,
    'ios/App/App/Shop.xcconfig': toLines({
      PRODUCT_BUNDLE_IDENTIFIER: shop.id,
      DEVELOPMENT_TEAM: shop.appleTeamId,
      MARKETING_VERSION: version,
      CURRENT_PROJECT_VERSION: buildNumber,
      SHOP_NAME: shop.name.replaceAll('//', '/$()/'), // two slashes would begin a comment
      SHOP_HOST: host,
      ...toUrlSchemes(accounts),
    }),
    ...(await drawImages()),
  };
  for (const [name, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, name)), { recursive: true });
    await writeFile(join(folder, name), content);
  }
  await copyFirebaseAccounts(folder);
}

const toLines = (values: Record<string, string | number>) =>
  Object.entries(values)
    .map(([name, value]) => `${name}=${value}\n`)
    .join('');

const toAndroidText = (text: string) =>
  text.replace(/[\\'"]/g, '\\$&').replace(/[&<]/g, character => `&#${character.charCodeAt(0)};`);

/** Google and Facebook return to the app through these. The App Store rejects an empty one. */
function toUrlSchemes({ iosClientId, facebook }: SignInAccounts) {
  return {
    GOOGLE_URL_SCHEME: iosClientId?.split('.').reverse().join('.') || `${shop.id}.google`,
    FACEBOOK_URL_SCHEME: facebook?.appId ? `fb${facebook.appId}` : `${shop.id}.facebook`,
    FACEBOOK_APP_ID: facebook?.appId ?? '',
    FACEBOOK_CLIENT_TOKEN: facebook?.clientToken ?? '',
  };
}

async function copyFirebaseAccounts(folder: string): Promise<void> {
  const android = join(folder, 'android/app/google-services.json');
  const ios = join(folder, 'ios/App/App/GoogleService-Info.plist');
  await copyFile('mobile/google-services.json', android).catch(() => rm(android, { force: true }));
  // Xcode needs the file, even if the app is built without push notifications.
  await copyFile('mobile/GoogleService-Info.plist', ios).catch(() =>
    writeFile(ios, '<plist version="1.0"><dict/></plist>\n'),
  );
}

async function drawImages() {
  const android = 'android/app/src/main/res/drawable-xxxhdpi/';
  const ios = 'ios/App/App/Assets.xcassets/';
  return {
    // Launchers show the middle two thirds of it at most, and may crop them to a circle.
    [`${android}icon.png`]: await drawSymbol(864, 400),
    [`${android}notification.png`]: await drawSymbol(96, 88),
    [`${ios}AppIcon.appiconset/icon.png`]: await drawSymbol(1024, 620, shop.color),
    // The start page shows the same, so that the change is not seen.
    [`${ios}Splash.imageset/splash.png`]: await readFile('mobile/logo.png'),
  };
}

/** Draws the shop's symbol in the middle of a square. */
async function drawSymbol(sizePx: number, symbolPx: number, background?: string): Promise<Buffer> {
  const symbol = await sharp(shop.icon, { density: 300 })
    .resize(symbolPx, symbolPx, { fit: 'contain', background: 'transparent' })
    .toBuffer();
  const square = { width: sizePx, height: sizePx, channels: background ? 3 : 4 } as const;
  const image = sharp({ create: { ...square, background: background ?? 'transparent' } }).composite([
    { input: symbol },
  ]);
  // The App Store rejects an icon that could be transparent.
  return (background ? image.removeAlpha() : image).png().toBuffer();
}

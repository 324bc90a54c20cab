/** Composes the README's pictures from the screenshots of e2e/screens: node tools/images/screens.ts SCREENSHOT_DIR */
import sharp from 'sharp';

const [width, height, gap] = [390, 844, 44];
const pictures = {
  'docs/shopper-screens.webp': ['shop-categories', 'product-details', 'order-summary', 'location-map'],
  'docs/staff-screens.webp': ['admin-orders', 'new-product', 'delivery-order-details', 'vendor-orders'],
};

const corners = Buffer.from(`<svg><rect width="${width}" height="${height}" rx="28"/></svg>`);
const loadScreen = (route: string) =>
  sharp(`${process.argv[2]}/en-${width}/${route}.png`)
    .composite([{ input: corners, blend: 'dest-in' }])
    .png()
    .toBuffer();

for (const [file, routes] of Object.entries(pictures)) {
  const screens = await Promise.all(routes.map(loadScreen));
  const size = { width: screens.length * (width + gap) + gap, height: height + 2 * gap };
  await sharp({ create: { ...size, channels: 3, background: '#f7d9c8' } })
    .composite(screens.map((input, index) => ({ input, top: gap, left: gap + index * (width + gap) })))
    .webp({ quality: 85 })
    .toFile(file);
}

interface Drawing {
  /** Relative to the project's folder. */
  file: string;
  /** In CSS pixels; the file is rendered at three times this size. */
  width: number;
  height: number;
  html: string;
}

const ink = '#1d1b19';
const brand = '#f26b24';

const svg = (box: string, inside: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${box}" width="100%" height="100%">${inside}</svg>`;

const wordmark = (size: number) =>
  `<div style="font: 800 ${size}px/1 Figtree; letter-spacing: -0.02em; color: ${ink}; white-space: nowrap">` +
  `<span style="color: ${brand}">v</span>elmora</div>`;

const bag = (color: string) =>
  `<path fill="${color}" d="M20 34h60a6 6 0 0 1 6 5.5l4 46a8 8 0 0 1-8 8.5H18a8 8 0 0 1-8-8.5l4-46a6 6 0 0 1 6-5.5Z"/>
  <path fill="none" stroke="${color}" stroke-width="7" stroke-linecap="round" d="M33 42V27a17 17 0 0 1 34 0v15"/>`;

/** A shopping bag with the letter v on it. */
const shopSymbol = (color: string, letter: string) =>
  `${bag(color)}<path fill="none" stroke="${letter}" stroke-width="9" stroke-linecap="round" stroke-linejoin="round" d="m35 53 15 26 15-26"/>`;

const onDisc = (color: string, inside: string) =>
  svg(
    '0 0 56 56',
    `<circle cx="28" cy="28" r="27" fill="${color}" stroke="#ddd6ce" stroke-width="1.5"/>${inside}`,
  );

export const drawings: readonly Drawing[] = [
  { file: 'mobile/toolbar-logo.png', width: 92, height: 28, html: wordmark(24) },
  {
    file: 'mobile/logo.png',
    width: 168,
    height: 44,
    html: `<div style="display: flex; align-items: center; justify-content: center; gap: 4px; height: 100%">
      <div style="width: 36px; height: 36px">${svg('0 0 100 100', shopSymbol(brand, '#fff'))}</div>${wordmark(30)}</div>`,
  },
  {
    file: 'mobile/browser-icon.png',
    width: 64,
    height: 64,
    html: svg(
      '0 0 160 160',
      `<rect width="160" height="160" rx="36" fill="${brand}"/><g transform="translate(30 25)">${shopSymbol('#fff', brand)}</g>`,
    ),
  },
  {
    file: 'src/assets/img/menu-icon-white.png',
    width: 24,
    height: 24,
    html: svg(
      '0 0 24 24',
      `<path stroke="${ink}" stroke-width="2" stroke-linecap="round" d="M4 6.5h16M4 12h16M4 17.5h16"/>`,
    ),
  },
  {
    file: 'src/assets/img/placeholder-img.jpg',
    width: 160,
    height: 160,
    html: svg(
      '0 0 160 160',
      `<rect width="160" height="160" fill="#f7f5f2"/><g transform="translate(46 42) scale(0.68)">${bag('#ddd6ce')}</g>`,
    ),
  },
  {
    file: 'src/assets/img/user-pic.gif',
    width: 64,
    height: 64,
    html: svg(
      '0 0 64 64',
      `<rect width="64" height="64" fill="#fde5d6"/><circle cx="32" cy="25" r="11" fill="${brand}"/>
      <path fill="${brand}" d="M10 64c0-14 9-23 22-23s22 9 22 23Z"/>`,
    ),
  },
  {
    file: 'src/assets/img/map-marker.png',
    width: 48,
    height: 48,
    html: svg(
      '0 0 48 48',
      `<path fill="#cc3d00" stroke="#fff" stroke-width="2" d="M24 46.5C16 35.5 9 28 9 18.5a15 15 0 0 1 30 0c0 9.5-7 17-15 28Z"/>
      <circle cx="24" cy="18" r="6" fill="#fff"/>`,
    ),
  },
  {
    file: 'src/assets/img/google-login.png',
    width: 56,
    height: 56,
    html: onDisc(
      '#fff',
      `<g transform="translate(15 15) scale(1.083)">
      <path fill="#4285f4" d="M22.56 12.25c0-.78-.07-1.53-.2-2.25H12v4.26h5.92c-.26 1.37-1.04 2.53-2.21 3.31v2.77h3.57c2.08-1.92 3.28-4.74 3.28-8.09Z"/>
      <path fill="#34a853" d="M12 23c2.97 0 5.46-.98 7.28-2.66l-3.57-2.77c-.98.66-2.23 1.06-3.71 1.06-2.86 0-5.29-1.93-6.16-4.53H2.18v2.84C3.99 20.53 7.7 23 12 23Z"/>
      <path fill="#fbbc05" d="M5.84 14.09c-.22-.66-.35-1.36-.35-2.09s.13-1.43.35-2.09V7.07H2.18C1.43 8.55 1 10.22 1 12s.43 3.45 1.18 4.93l3.66-2.84Z"/>
      <path fill="#ea4335" d="M12 5.38c1.62 0 3.06.56 4.21 1.64l3.15-3.15C17.45 2.09 14.97 1 12 1 7.7 1 3.99 3.47 2.18 7.07l3.66 2.84C6.71 7.31 9.14 5.38 12 5.38Z"/></g>`,
    ),
  },
  {
    file: 'src/assets/img/facebook-login.png',
    width: 56,
    height: 56,
    html: onDisc(
      '#1877f2',
      `<path fill="#fff" d="M31 47V30.5h5.5l1-6.5H31v-4c0-2 1-3.5 3.8-3.5h3V11s-2.7-.5-5.2-.5c-5.3 0-8.6 3.2-8.6 9V24h-6v6.5h6V47Z"/>`,
    ),
  },
  {
    file: 'src/assets/img/apple-login.png',
    width: 56,
    height: 56,
    html: onDisc(
      '#000',
      `<g fill="#fff" transform="translate(13 11.5) scale(0.058)"><path d="M349 137c-40 0-57 19-85 19-29 0-51-19-86-19-34 0-71 21-94 56-32 51-27 145 26 226 19 28 44 61 77 61 29 0 38-19 77-19s47 19 76 19c33 0 60-36 79-65 13-20 18-31 29-54-77-29-89-137-13-178-23-29-56-46-86-46Z"/>
      <path d="M340 32c-24 2-52 17-68 37-15 18-27 45-22 71 26 0 53-15 69-35 15-19 26-46 21-73Z"/></g>`,
    ),
  },
];

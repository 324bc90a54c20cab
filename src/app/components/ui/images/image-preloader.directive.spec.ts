import { preloadImage } from './image-preloader.directive.ts';

it('requests a picture only once while it is still loading', () => {
  const requests: string[] = [];
  vi.stubGlobal(
    'Image',
    class {
      set src(url: string) {
        requests.push(url);
      }
    },
  );
  for (const url of ['/tea.webp', '/rice.webp', '/tea.webp', '']) preloadImage(url);
  vi.unstubAllGlobals();
  expect(requests).toEqual(['/tea.webp', '/rice.webp']);
});

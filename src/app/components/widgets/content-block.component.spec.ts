import { openScreen } from '#app/pages/testing/open-screen';
import { ContentBlockComponent } from './content-block.component.ts';

it.each([
  ['video-block', {}, 0],
  ['video-block', { coverImage: { org: 'cover.jpg' } }, 1],
  ['image-block', {}, 1],
])('a %s with %o has %i pictures', async (kind, widget, pictures) => {
  const { page } = await openScreen(ContentBlockComponent, { inputs: { kind, widget } });
  expect(page.querySelectorAll('img')).toHaveLength(pictures);
  expect(page.querySelectorAll('button')).toHaveLength(kind === 'video-block' ? 1 : 0);
});

import { openScreen } from '../../testing/open-screen.ts';
import OfferCreatePage from './offer-create.page.ts';

it('saves a new offer completely again after an edit during the first save', async () => {
  const screen = await openScreen(OfferCreatePage);
  await screen.type('input', 'Rainy days');
  await screen.press('.save');
  await screen.type('input', 'Rainy weeks');
  await screen.emit('offer:saveOfferSuccess');
  await screen.press('.save');

  const saves = screen.published.mock.calls.filter(([topic]) => topic === 'offer:saveOffer');
  const [first, second] = saves.map(([, offer]) => offer as { id: string });
  expect(second).toMatchObject({ id: first!.id, name: 'Rainy weeks', description: '' });
  expect(second).toHaveProperty('sortedAt');
});

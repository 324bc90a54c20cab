import { ApiError } from '#domain/cloud/api-error';
import { openScreen } from '#app/pages/testing/open-screen';
import BroadcastMsgPage from './broadcast-msg.page.ts';

it('repeats the same broadcast after a failure, and sends an edited one as another', async () => {
  const { answer, press, published, type } = await openScreen(BroadcastMsgPage);
  answer('media:broadcastMessage', () => {
    throw new ApiError('unavailable');
  });
  const send = async () => {
    await press('[footer] ion-button');
    const [, , broadcast] = published.mock.calls.findLast(([topic]) => topic === 'media:broadcastMessage')!;
    return broadcast as { id: string; title: string };
  };
  await type('input', 'Mangos');
  await type('textarea', 'Today only');
  const first = await send();
  expect(await send()).toEqual(first);

  await type('input', 'Mangoes');
  const edited = await send();
  expect(edited.title).toBe('Mangoes');
  expect(edited.id).not.toBe(first.id);
});

import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

it('confirms a request for a quote once it is stored in the chat', async () => {
  const app = TestApp.start(backend);
  const uid = await app.signIn('+911000000007');
  await app.request('price-req:requestForQuoteSuccess', 'price-req:requestForQuote', 'Teak table', 3, uid);
  expect(await app.documents.list(`chats/${uid}/messages`)).toContainEqual(
    expect.objectContaining({
      author: 'user',
      message: expect.stringMatching(
        /interested_in_buying 3 \S+quantities_of "Teak table"\. \S+please_quote$/,
      ),
    }),
  );
});

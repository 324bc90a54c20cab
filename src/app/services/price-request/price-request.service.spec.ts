import { BackendProcess } from '#testing/backend-process';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { TestApp } from '../testing/test-app.ts';

showLabelParameters();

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
      message: 'PRICE_REQUEST_SERVICE.interested_in_buying 3 Teak table',
    }),
  );
});

import { TestBed } from '@angular/core/testing';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { FlakyProxy } from '#testing/flaky-proxy';
import { BackendProcess } from '#testing/backend-process';
import { ReplacedBuild } from '../navigation/replaced-build.ts';
import { BACKEND_URL } from './backend-url.ts';
import { Connection } from './connection.ts';
import { Documents } from './documents.ts';
import { Files } from './files.ts';
import { Functions } from './functions.ts';
import { Identity } from './identity.ts';
import { LiveQueries } from './live-queries.ts';
import { createClientInjector } from './testing/client-injector.ts';

const asha = '+911000000005';
const agent = '+911000000003';
let backend: BackendProcess;
let network: FlakyProxy;

beforeAll(async () => {
  backend = await BackendProcess.open();
  network = await FlakyProxy.to(backend.url);
});
afterAll(async () => {
  network.close();
  await backend.close();
});
afterEach(() => network.restore());

/** Creates fresh client services. A second call simulates another app launch or another device. */
function start() {
  const injector = createClientInjector([
    { provide: BACKEND_URL, useValue: network.url },
    Connection,
    LiveQueries,
    Identity,
    Documents,
    Functions,
    Files,
  ]);
  const identity = injector.get(Identity);
  const signIn = async (phoneNo: string) => {
    const verificationId = await identity.sendCode(phoneNo);
    return identity.signInWithCode(verificationId, await backend.lastOtp(phoneNo));
  };
  return {
    identity,
    signIn,
    documents: injector.get(Documents),
    functions: injector.get(Functions),
    files: injector.get(Files),
    end: () => injector.destroy(),
  };
}

it('persists the session across launches and clears it on sign-out', async () => {
  const states: (string | undefined)[] = [];
  const first = start();
  first.identity.onAuthStateChange(user => states.push(user?.uid));
  const { uid } = await first.signIn(asha);
  await vi.waitFor(() => expect(states).toEqual([undefined, uid]));
  first.end();

  const second = start();
  second.identity.onAuthStateChange(user => states.push(user?.uid));
  expect(await second.documents.read(`users/${uid}`)).toMatchObject({ id: uid, name: 'Asha Menon' });
  await second.identity.signOut();
  expect(states.slice(2)).toEqual([uid, undefined]);
  await expect(second.documents.read(`users/${uid}`)).rejects.toMatchObject({ code: 'denied' });
  second.end();
});

it('signs out the other browser tabs, although the one that signed out was offline and is closed', async () => {
  const tab = start();
  const { uid } = await tab.signIn(asha);
  const openTab = start();
  openTab.identity.followOtherTabs();
  expect(await openTab.documents.read(`users/${uid}`)).toBeDefined();

  network.disconnect();
  void tab.identity.signOut();
  tab.end();
  const key = 'CapacitorStorage.session';
  await vi.waitFor(() => expect(localStorage.getItem(key)).toBeNull());
  dispatchEvent(new StorageEvent('storage', { key }));
  expect(await openTab.identity.uid()).toBe('');
  network.restore();
  await expect(openTab.documents.read(`users/${uid}`)).rejects.toMatchObject({ code: 'denied' });
  openTab.end();
});

it("returns undefined for the user's missing record and rejects invalid requests", async () => {
  const { signIn, documents, functions, end } = start();
  const { uid } = await signIn('+911000000099');
  expect(await documents.read(`users/${uid}`)).toBeUndefined();
  await expect(documents.update(`users/${uid}`, { name: 'Nobody' })).rejects.toMatchObject({
    code: 'not-found',
  });
  await expect(documents.set('settings/store', {})).rejects.toMatchObject({ code: 'denied' });
  await expect(documents.merge(`users/${uid}`, { name: 'x'.repeat(5_000_000) })).rejects.toMatchObject({
    code: 'too-large',
  });
  await expect(documents.merge(`users/${uid}`, { latitude: Number.NaN } as object)).rejects.toThrow(
    'cannot be stored',
  );
  await expect(functions.call('no-such-function' as string as 'push-getSandboxToken')).rejects.toMatchObject({
    code: 'not-found',
  });
  end();
});

it('sends pending requests and refreshes live queries after a reconnect', async () => {
  const { signIn, documents, end } = start();
  const { uid } = await signIn(asha);
  const names: (string | undefined)[] = [];
  documents.watchOne(`users/${uid}`, user => names.push(user?.name));
  await vi.waitFor(() => expect(names).toEqual(['Asha Menon']));

  network.disconnect();
  const written = documents.update(`users/${uid}`, { name: 'Asha' });
  const read = documents.read(`users/${uid}`);
  network.restore();
  await written;
  expect(await read).toMatchObject({ name: 'Asha' });
  await vi.waitFor(() => expect(names.at(-1)).toBe('Asha'));
  end();
});

it('applies a write once when its response was lost', async () => {
  const { signIn, documents, end } = start();
  const { uid } = await signIn(agent);
  await documents.merge(`agentPositions/${uid}`, { latitude: 9, longitude: 76 });

  network.dropResponses();
  const written = documents.update(`agentPositions/${uid}`, { latitude: fieldOp.increment(1) });
  const readStored = async () => (await backend.list('agentPositions'))[uid];
  await vi.waitFor(async () => expect(await readStored()).toMatchObject({ latitude: 10 }));
  network.disconnect();
  network.restore();
  await written;
  expect(await documents.read(`agentPositions/${uid}`)).toMatchObject({ latitude: 10 });
  end();
});

it('reports a call as successful whose response was lost, if the server can repeat it', async () => {
  const { signIn, functions, end } = start();
  await signIn(asha);
  const form = {
    name: 'Asha Menon',
    phoneNo: '9847012345',
    email: 'asha@example.com',
    reason: 'Do you deliver on Sundays?',
  };
  network.dropResponses();
  const sent = functions.call('contact-sendRequest', { ...form, id: 'sundays' });
  const listStored = async () => Object.keys(await backend.list('contactUs'));
  await vi.waitFor(async () => expect(await listStored()).toContain('sundays'));
  network.disconnect();
  network.restore();
  await sent;
  end();
});

it('repeats a call that only reads, after its response was lost', async () => {
  const { signIn, functions, end } = start();
  await signIn(asha);
  network.dropResponses();
  const gateways = functions.call('payments-getOfferedGateways');
  network.disconnect();
  network.restore();
  expect(await gateways).toContain('razorpay');
  end();
});

it('drops pending responses on sign-out and re-runs live queries for the next user', async () => {
  const { identity, signIn, documents, end } = start();
  const { uid } = await signIn(asha);
  const seen: string[] = [];
  const listen = (name: string) =>
    documents.watch(
      `users/${uid}/addresses`,
      {},
      rows => seen.push(`${name}: ${rows.length}`),
      error => seen.push(`${name}: ${error.code}`),
    );
  listen('first');
  await vi.waitFor(() => expect(seen).toEqual(['first: 2']));

  const onSettled = vi.fn();
  documents.update(`users/${uid}`, { birthday: '2000-01-01' }).then(onSettled, onSettled);
  const signedOut = identity.signOut();
  listen('second');
  await signedOut;
  await vi.waitFor(() => expect(seen.slice(1)).toEqual(['first: denied', 'second: denied']));
  await signIn(asha);
  await vi.waitFor(() => expect(seen.slice(3)).toEqual(['first: 2', 'second: 2']));
  expect(await documents.read(`users/${uid}`)).toMatchObject({ birthday: '2000-01-01' });
  expect(onSettled).not.toHaveBeenCalled();
  end();
});

it('shares one live query among subscribers of the same query', async () => {
  const { documents, end } = start();
  const seen: string[] = [];
  const first = documents.watch('languages', { where: [['isDefault', '==', true]] }, rows =>
    seen.push(`first ${rows[0]?.id}`),
  );
  await vi.waitFor(() => expect(seen).toEqual(['first en']));
  documents.watch('languages', { where: [['isDefault', '==', true]] }, rows =>
    seen.push(`second ${rows[0]?.id}`),
  );
  first.stop();
  await vi.waitFor(() => expect(seen).toEqual(['first en', 'second en']));
  end();
});

it('uploads a file and returns a public URL', async () => {
  const { signIn, files, end } = start();
  const { uid } = await signIn(asha);
  const pixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  const address = await files.upload(`profile/${uid}/images/1.png`, pixel);
  const loaded = await fetch(new URL(address, backend.url));
  expect([loaded.status, loaded.headers.get('content-type')]).toEqual([200, 'image/gif']);
  await expect(files.upload('profile/other-user/images/1.png', pixel)).rejects.toMatchObject({
    code: 'denied',
  });
  end();
});

it('looks for a new build if the server takes another argument than this one sends', async () => {
  const reload = vi.spyOn(TestBed.inject(ReplacedBuild), 'offerReloadIfNeeded').mockResolvedValue();
  const { functions, end } = start();
  const argument = { phone: asha } as unknown as string;
  await expect(functions.call('users-checkUserExistenceByPhone', argument)).rejects.toThrow(
    'Invalid argument',
  );
  expect(reload).toHaveBeenCalledOnce();
  end();
});

it('calls functions and fetches the search key over HTTP', async () => {
  const { signIn, functions, end } = start();
  expect(await functions.getSearchKey()).toMatchObject({
    key: expect.any(String),
  });
  await signIn(asha);
  expect(await functions.call('users-checkUserExistenceByPhone', asha)).toEqual({
    isExist: true,
    mode: 'otp',
  });
  expect(await functions.getSearchKey()).toMatchObject({
    key: expect.any(String),
  });
  end();
});

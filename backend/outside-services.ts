import type { Provider } from '#domain/cloud/protocol';
import { apple } from './identity/providers/apple.ts';
import { facebook } from './identity/providers/facebook.ts';
import { google } from './identity/providers/google.ts';
import type { CheckCredential } from './identity/providers/provider.ts';
import { accountChooser, standInProvider } from './identity/providers/stand-in.ts';
import type { Tokens } from './identity/tokens.ts';
import { textsOverGateway } from './messages/gateway.ts';
import type { SendText } from './messages/messages.ts';
import { textsOnTerminal } from './messages/stand-in.ts';
import { Outbox } from './outbox/outbox.ts';
import { outboxRoutes } from './outbox/outbox-page.ts';
import { geocoder } from './places/geocoder.ts';
import type { Places } from './places/places.ts';
import { townPlaces } from './places/stand-in.ts';
import { townMap } from './places/town-map.ts';
import { pushOverFirebase, readFirebaseAccount } from './push/firebase.ts';
import type { Deliver } from './push/push.ts';
import { pushIntoOutbox } from './push/stand-in.ts';
import type { Accounts } from './settings.ts';
import type { Route } from './web/route.ts';

export interface OutsideServices {
  sendText: SendText;
  deliver: Deliver;
  places: Places;
  providers: Partial<Record<Provider, CheckCredential>>;
  /** The stand-ins' own pages. */
  routes: readonly Route[];
}

/** The shop's accounts, and a stand-in for each that it does not have. */
export function outsideServices(accounts: Accounts, tokens: Tokens, appFolder: string): OutsideServices {
  const outbox = new Outbox();
  const texts = textsOnTerminal(outbox);
  const push = pushIntoOutbox(outbox);
  const town = townPlaces();
  const deliver = accounts.push ? pushOverFirebase(readFirebaseAccount(accounts.push)) : push.deliver;
  const places = accounts.geocoder ? geocoder(accounts.geocoder) : town.places;
  // Below real addresses its streets would be wrong.
  const maps = accounts.geocoder ? [] : [townMap];
  const real = {
    ...(accounts.google && { google: google(accounts.google) }),
    ...(accounts.apple && { apple: apple(accounts.apple) }),
    ...(accounts.facebook && { facebook: facebook(accounts.facebook) }),
  };
  if (accounts.texts)
    // Real people sign in here: nobody may choose who they are, nor read what was sent to others.
    return {
      sendText: textsOverGateway(accounts.texts),
      deliver,
      places,
      providers: real,
      routes: maps,
    };

  const standIns = {
    google: standInProvider('google', tokens),
    apple: standInProvider('apple', tokens),
    facebook: standInProvider('facebook', tokens),
  };
  const rehearsals = [
    texts.rehearsal,
    ...(accounts.push ? [] : [push.rehearsal]),
    ...(accounts.geocoder ? [] : [town.rehearsal]),
  ];
  return {
    sendText: texts.sendText,
    deliver,
    places,
    providers: { ...standIns, ...real },
    routes: [...maps, ...outboxRoutes(outbox, rehearsals, appFolder), ...accountChooser(tokens, appFolder)],
  };
}

import { houseAt, town } from '#backend/integrations/maps/fake/town';
import { goTo, openMenu, openSignIn, giveNumber, signUp, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

const street = town.streets[0]!;

journey('a guest becomes a shopper and keeps an address', async ({ phone, shop }) => {
  const signIn = await openSignIn(phone);
  await signIn.getByLabel('Please Enter Pincode').fill('110001');
  await tap(phone, 'Submit');
  await signIn.getByText('Delivery is not available').waitFor();
  await tap(phone, 'Close');
  await signIn.waitFor({ state: 'detached' });

  await signUp(phone, shop, '9876543210', 'Lakshmi Iyer');
  await phone.context().grantPermissions(['geolocation']);
  const { lat, lng } = houseAt(street, 12);
  await phone.context().setGeolocation({ latitude: lat, longitude: lng });
  await goTo(phone, 'My Addresses');
  await tap(phone, 'Add a new address');

  await tap(phone, 'Pick Address On Map');
  await tap(phone, 'Done');
  await tap(phone, 'State');
  await tap(phone, 'Kerala');
  await phone.getByLabel('Name', { exact: true }).fill('Lakshmi Iyer');
  await phone.getByLabel('City').fill(town.name);
  await phone.getByLabel('Pincode').fill(street.pincode);
  await tap(phone, 'Save');
  await tap(phone, 'OK');
  await phone.getByText(`12, ${street.name}, ${street.area}`).waitFor();
});

journey('a guest comes in with a Google account, at the second try', async ({ phone }) => {
  await giveNumber(phone, '9876543212');
  const google = phone.frameLocator('iframe');
  await tap(phone, 'Google');
  await google.getByRole('button', { name: 'Cancel' }).click();
  await phone.getByText("We couldn't sign you in").waitFor();
  await tap(phone, 'Google');
  await google.getByText('Kabir Shah').click();
  await tap(phone, 'Save');
  await phone.locator('app-home').waitFor({ state: 'detached' });
  await openMenu(phone);
  await phone.getByText('Welcome, Kabir Shah').waitFor();
});

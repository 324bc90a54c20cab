import { houseAt, town } from '../backend/places/town.ts';
import { journey } from './journey.ts';
import { enterCode, field, openMenu, openSignIn, tap } from './people.ts';

const [street] = town.streets;

journey('a guest becomes a shopper and keeps an address', async ({ phone, shop }) => {
  await openSignIn(phone);
  await field(phone, 'Please enter pincode').fill('110001');
  await tap(phone, 'Submit');
  await phone.getByText('Delivery is not available').waitFor();
  await field(phone, 'Please enter pincode').fill(street!.pincode);
  await tap(phone, 'Submit');

  await field(phone, 'Phone number').fill('98765 43210');
  await tap(phone, 'Submit');
  await tap(phone, 'Sign in with OTP');
  await enterCode(phone, shop, '+919876543210');
  await field(phone, 'Full name').fill('Lakshmi Iyer');
  await tap(phone, 'Save');
  await phone.locator('app-home').waitFor({ state: 'detached' });

  await openMenu(phone);
  await phone.getByText('Welcome, Lakshmi Iyer').waitFor();
  await tap(phone, 'My addresses');
  await tap(phone, 'Add a new address');

  await phone.context().grantPermissions(['geolocation']);
  const { lat, lng } = houseAt(street!, 12);
  await phone.context().setGeolocation({ latitude: lat, longitude: lng });
  await tap(phone, 'Pick address on map');
  await tap(phone, 'Done');
  await tap(phone, 'Select state');
  await tap(phone, 'Kerala');
  await field(phone, 'Name').fill('Lakshmi Iyer');
  await field(phone, 'City').fill('Kochi');
  await field(phone, 'Pincode').fill(street!.pincode);
  await tap(phone, 'Save');
  await tap(phone, 'OK');
  await phone.getByText('1 saved address').waitFor();
  await phone.getByText(`12, ${street!.name}, ${street!.area}`).waitFor();
});

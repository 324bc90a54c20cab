import { demoUsers } from '#backend/demo/users';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import {
  closeWithBackButton,
  goTo,
  openMenu,
  openSignIn,
  signIn,
  signOut,
  startSignIn,
  signUp,
  tap,
} from './support/actions.ts';
import { test } from './support/fixtures.ts';

const street = town.streets[0]!;

test('a guest signs up and saves an address', async ({ newPage, backend }) => {
  await backend.put('features/delivery', {
    isAllowAllPincodes: false,
    deliveryPincodes: [{ pincode: '682001' }],
  });
  const page = await newPage();
  // On the first page, the button could leave the app.
  await openMenu(page);
  await closeWithBackButton(page.locator('ion-menu.show-menu'));
  const signIn = await openSignIn(page);
  await signIn.getByLabel('Please Enter Pincode').waitFor();
  await closeWithBackButton(signIn);

  await openSignIn(page);
  await signIn.getByLabel('Please Enter Pincode').fill('110001');
  await tap(page, 'Submit');
  await signIn.getByText('Delivery is not available').waitFor();
  await tap(page, 'Close');
  await signIn.waitFor({ state: 'detached' });

  await signUp(page, backend, '9876543210', 'Lakshmi Iyer');
  await page.context().grantPermissions(['geolocation']);
  const { lat, lng } = housePosition(street, 12);
  await page.context().setGeolocation({ latitude: lat, longitude: lng });
  await goTo(page, 'My Addresses');
  await tap(page, 'Add a new address');

  await tap(page, 'Pick Address On Map');
  await tap(page, 'Done');
  await tap(page, 'State');
  await tap(page, 'Kerala');
  await page.getByLabel('Name', { exact: true }).fill('Lakshmi Iyer');
  await page.getByLabel('City').fill(town.name);
  await page.getByLabel('Pincode').fill(street.pincode);
  await tap(page, 'Save');
  await page.locator('app-user-addresses').getByText(`12, ${street.name}, ${street.area}`).waitFor();
});

test('a user signs in with the keyboard alone', async ({ newPage, backend }) => {
  const pincode = '682001';
  await backend.put('features/delivery', { isAllowAllPincodes: false, deliveryPincodes: [{ pincode }] });
  const page = await newPage();
  const signIn = await openSignIn(page);
  const submit = async (field: string, text: string) => {
    await signIn.locator(`${field}:focus`).waitFor();
    await page.keyboard.type(text);
    await signIn.locator('ion-footer button:enabled').waitFor();
    await page.keyboard.press('Enter');
  };
  const phoneNo = demoUsers.shopper.phoneNo;
  await submit('input[name=pincode]', pincode);
  await submit('input[name=phone]', phoneNo.slice(3));
  await signIn.locator('app-one-time-code input:focus').waitFor();
  await page.keyboard.type(await backend.lastOtp(phoneNo));
  await signIn.locator('ion-footer button:focus').waitFor();
  await page.keyboard.press('Enter');
  await signIn.waitFor({ state: 'detached' });
});

test('a guest signs in with Google after cancelling the first attempt', async ({ page }) => {
  await startSignIn(page, '9876543212');
  const google = page.frameLocator('iframe');
  await tap(page, 'Google');
  await google.getByRole('button', { name: 'Cancel' }).click();
  await page.getByText("We couldn't sign you in").waitFor();
  await tap(page, 'Google');
  await google.getByText('Kabir Shah').click();
  await tap(page, 'Save');
  await page.locator('app-home').waitFor({ state: 'detached' });
  await openMenu(page);
  await page.getByText('Welcome, Kabir Shah').waitFor();
});

test('signing in and out applies to the other open tabs', async ({ page, backend }) => {
  const otherTab = await page.context().newPage();
  await otherTab.goto('/');
  await otherTab.getByRole('button', { name: 'menu' }).waitFor();

  const restarted = otherTab.waitForEvent('load');
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await restarted;
  await goTo(otherTab, 'My Addresses');
  await otherTab.getByText('2 saved addresses').waitFor();

  await signOut(page);
  await otherTab.getByText('Logged out successfully').waitFor();
});

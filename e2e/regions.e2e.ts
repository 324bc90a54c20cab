import { expect } from 'vitest';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { enterCode, goTo, navigate, signIn, submitPhoneNumber, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { chooseOption, openSettings } from './support/staff-actions.ts';

const { administrator, shopper } = demoUsers;

test('an owner switches regions on, and a customer who came by a link can buy what their address gets', async ({
  backend,
  newPage,
}) => {
  await backend.put('payment/info', { ...pricingSettings.payment, autoConfirmOrder: false });
  // Only the region of Ernakulam has fish, and nobody has selected a region for the snacks.
  await backend.change('categories/fish-and-meat', { regionId: ['city'] });
  await backend.change('categories/snacks', { regionId: [] });
  // The list of the region in Fort Kochi is incomplete.
  await backend.change('features/multiRegion/regions/west', { pincodes: [682002] });

  const owner = await newPage();
  await signIn(owner, backend, administrator.phoneNo.slice(3));
  await goTo(owner, 'Settings');
  await openSettings(owner, 'Regions');
  await owner.getByText('until you select their regions: 1').waitFor();
  expect(await owner.getByText(/^Categories that nobody here will see/).allInnerTexts()).toEqual([
    'Categories that nobody here will see: 1',
    'Categories that nobody here will see: 2',
    'Categories that nobody here will see: 2',
  ]);
  await owner.getByText('until you add them to a region: 682001').waitFor();
  await backend.change('features/multiRegion/regions/west', { pincodes: [682001, 682002] });
  await owner.locator('app-all-regions ion-toggle').first().click();
  await owner.getByText('The status has been changed').waitFor();

  const customer = await newPage();
  await customer.goto('/product-details/squid-rings/');
  await tap(customer, 'Add to cart');
  await submitPhoneNumber(customer.locator('app-home'), shopper.phoneNo.slice(3));
  await enterCode(customer, backend, shopper.phoneNo.slice(3));
  const chooser = customer.locator('app-region-modal');
  await chooseOption(customer, 'Ernakulam');
  await chooser.locator('input[type=tel]').fill('682011');
  await tap(customer, 'Apply');

  // The address is in Fort Kochi.
  await navigate(customer, () => tap(customer, /^go to cart/i));
  await customer.locator('app-cart-line').getByText('Not available at your address').waitFor();
  await navigate(customer, () => tap(customer, 'Checkout'));
  await customer.locator('app-ordered-lines').getByText('Not available at your address').waitFor();
  await tap(customer, 'Place Order');
  await customer.getByText('Order is not deliverable at your address.').last().waitFor();
  await tap(customer, 'OK');
  // The customer can still collect it.
  await customer.locator('ion-segment-button', { hasText: 'Store Pickup' }).click();
  await tap(customer, 'Place Order');
  await customer.getByText('Your order has been placed').waitFor();
  expect(Object.values(await backend.list('orders'))).toMatchObject([
    { region: 'Ernakulam', regionId: 'city', products: [{ productId: 'squid-rings' }] },
  ]);
});

import { TestBed } from '@angular/core/testing';
import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { NavController } from '#app/platform/ionic';
import { LocalStore } from '#app/platform/storage/local-store';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import { openScreen } from '../../testing/open-screen.ts';
import { hasDefaultSwitch, type AddressFlow } from '../new-address/address-flow.ts';
import SelectAddressPage from './select-address.page.ts';

const address = (id: string) => ({ id, name: id, address: '1 Broadway', phoneNo: '' }) as WithId<Address>;

it.each([
  ['shipping', undefined, ['new', undefined]],
  ['billing', 'old', [undefined, 'old']],
] as const)('chooses the picked %s address, or the newest one', async (type, picked, expected) => {
  const { find, emit, press, settled } = await openScreen(SelectAddressPage, { state: { type } });
  const navigateBack = vi.fn();
  Object.assign(TestBed.inject(NavController), { navigateBack });
  await emit('user:publishAllSavedAddresses', [address('new'), address('old')]);
  if (picked) {
    find('ion-radio-group').dispatchEvent(new CustomEvent('ionChange', { detail: { value: picked } }));
    await settled();
  }
  await press('ion-footer ion-button');
  await vi.waitFor(() => expect(navigateBack).toHaveBeenCalledWith('order-summary'));
  const choices = TestBed.inject(CheckoutChoices).current();
  const billingAddress = await TestBed.inject(LocalStore).get('userBillingAddress');
  expect([choices.address?.id, billingAddress?.id]).toEqual(expected);
});

it('lets the customer keep the default address when they add one, such as that of a gift', async () => {
  const { emit, find, navigateForward, press } = await openScreen(SelectAddressPage, {
    state: { type: 'shipping' },
  });
  expect(find<HTMLIonButtonElement>('ion-toolbar > ion-button').disabled).toBe(true); // others are not known yet
  await emit('user:publishAllSavedAddresses', [address('home')]);
  await press('ion-toolbar > ion-button');
  const [, { state }] = navigateForward.mock.lastCall as [string, { state: AddressFlow }];
  expect(hasDefaultSwitch(state)).toBe(true);
});

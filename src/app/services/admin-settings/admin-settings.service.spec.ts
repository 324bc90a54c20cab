import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import type { PaymentForm } from '#domain/settings/payment-settings';

let shop: BackendProcess;
beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => localStorage.clear());

const form: PaymentForm = {
  ...{ paytmActive: false, paytmMerchantId: '', paytmKey: '' },
  ...{ razorpayActive: true, razorpayId: 'rzp_1', razorpayKeySecret: 'hush' },
  ...{ autoConfirmOrder: false, gstNo: '', panNo: '', defaultGst: '18', minOrderAmount: '100' },
  ...{ maxOrderAmount: '', isPackagingCharges: false, packaging: { label: '', price: 0 } },
  ...{ isGstApplicable: true, isCod: true, generateInvoice: true },
  upiManual: { active: false, upiId: '', qrCode: '' },
};

it('shows secrets to administrators alone, and keeps one that was not typed again', async () => {
  const phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
  const save = (fields: Partial<PaymentForm>) =>
    phone.ask('admin-settings:savePaymentSettingsDataSuccess', 'admin-settings:savePaymentSettingsData', {
      ...form,
      ...fields,
    });
  const razorpay = async () =>
    (await phone.ask('admin-settings:publishRazorPayData', 'admin-settings:getRazorPayData'))[0];
  await save({});
  await save({ razorpayId: 'rzp_2', razorpayKeySecret: '' });
  expect(await razorpay()).toMatchObject({ active: true, id: 'rzp_2', keySecret: 'hush' });

  await phone.ask('auth:logoutSuccess', 'auth:logout');
  await phone.signIn('+911000000005');
  const shown = await razorpay();
  expect(shown).toMatchObject({ active: true, id: 'rzp_2' });
  expect(shown).not.toHaveProperty('keySecret');
  await expect(phone.documents.read('payment/razorpay/private/keys')).rejects.toThrow();
});

it('tells of the store at once, and again when it changes', async () => {
  const phone = TestApp.start(shop);
  await phone.signIn('+911000000001');
  const [store] = await phone.ask('admin-settings:storeInfo', 'admin-settings:getSubscribedStoreInfo');
  expect(store?.shopInactive).toBe(false);
  const changed = phone.next('admin-settings:storeInfo');
  await phone.ask(
    'admin-settings:saveSettingsDataSuccess',
    'admin-settings:saveSettingsData',
    { shopInactive: true },
    { signature: '', shopLogo: '' },
    { appStoreUrl: '', playstoreUrl: '' },
  );
  expect((await changed)[0]).toMatchObject({ shopInactive: true, storeName: store!.storeName });
});

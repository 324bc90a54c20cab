import { ApiError } from '#domain/cloud/api-error';
import { BackendProcess } from '#testing/backend-process';
import { TestApp } from '../testing/test-app.ts';
import type { PaymentForm } from '#domain/settings/payment-settings';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

const form: PaymentForm = {
  ...{ paytmActive: false, paytmMerchantId: '', paytmKey: '' },
  ...{ razorpayActive: true, razorpayId: 'rzp_1', razorpayKeySecret: 'hush' },
  ...{ autoConfirmOrder: false, gstNo: '', panNo: '', defaultGst: '18', minOrderAmount: '100' },
  ...{ maxOrderAmount: '', isPackagingCharges: false, packaging: { label: '', price: 0 } },
  ...{ isGstApplicable: true, isCod: true, generateInvoice: true },
  upiManual: { active: false, upiId: '', qrCode: '' },
};

it('returns gateway secrets to admins only, who can also remove them', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const save = (changes: Partial<PaymentForm>) =>
    app.request(
      'admin-settings:savePaymentSettingsDataSuccess',
      'admin-settings:savePaymentSettingsData',
      changes,
    );
  const razorpay = async () =>
    (await app.request('admin-settings:publishRazorPayData', 'admin-settings:getRazorPayData'))[0];
  await save(form);
  await save({ razorpayId: 'rzp_2' });
  expect(await razorpay()).toMatchObject({ active: true, id: 'rzp_2', keySecret: 'hush' });
  await save({ razorpayKeySecret: '' });
  expect(await razorpay()).toMatchObject({ active: true, id: 'rzp_2', keySecret: '' });

  await app.request('auth:logoutSuccess', 'auth:logout');
  await app.signIn('+911000000005');
  const settingsForCustomer = await razorpay();
  expect(settingsForCustomer).toMatchObject({ active: true, id: 'rzp_2' });
  expect(settingsForCustomer).not.toHaveProperty('keySecret');
  await expect(app.documents.read('payment/razorpay/private/keys')).rejects.toThrow();
});

it('publishes the store info immediately and after every change', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const [store] = await app.request('admin-settings:storeInfo', 'admin-settings:getSubscribedStoreInfo');
  expect(store?.shopInactive).toBe(false);
  const changed = app.next('admin-settings:storeInfo');
  await app.request(
    'admin-settings:saveSettingsDataSuccess',
    'admin-settings:saveSettingsData',
    { shopInactive: true },
    { signature: '', shopLogo: '' },
    { appStoreUrl: '', playstoreUrl: '' },
  );
  expect((await changed)[0]).toMatchObject({ shopInactive: true, storeName: store!.storeName });
});

it('reports that the store info could not be read, so that no page waits for it', async () => {
  const app = TestApp.start(backend);
  vi.spyOn(app.documents, 'watchOne').mockImplementation((path, onUpdate, onError) => {
    onError!(new ApiError('internal'));
    return { stop: () => undefined };
  });
  expect(await app.request('requestFailed', 'admin-settings:getSubscribedStoreInfo')).toEqual([
    'admin-settings:getSubscribedStoreInfo',
    'internal',
  ]);
});

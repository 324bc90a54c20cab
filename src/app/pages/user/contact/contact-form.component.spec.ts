import { Functions } from '#app/platform/cloud/functions';
import { openScreen } from '#app/pages/testing/open-screen';
import { ContactFormComponent } from './contact-form.component.ts';

it('sends a number that the shop can call, also if it was typed as it is dialled at home', async () => {
  const call = vi.fn<Functions['call']>().mockResolvedValue(undefined);
  const { type, press } = await openScreen(ContactFormComponent, {
    environment: { defaultCountryCode: '+91' },
    providers: [{ provide: Functions, useValue: { call } }],
  });
  await type('ion-input:nth-of-type(1)', 'Asha');
  await type('ion-input:nth-of-type(2)', '09876543210');
  await type('ion-input:nth-of-type(3)', 'asha@example.com');
  await type('ion-textarea', 'Do you ship to Kochi?');
  await press('ion-button');
  expect(call.mock.lastCall?.[1]).toMatchObject({ phoneNo: '+919876543210' });
});

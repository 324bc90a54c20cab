import { Functions } from '#app/platform/cloud/functions';
import { openScreen } from '#app/pages/testing/open-screen';
import { ContactFormComponent } from './contact-form.component.ts';

it.each([
  ['with the zero that is dialled at home', '+91', 10, '09876543210', '+919876543210'],
  ['of eight digits', '+965', 8, '22456789', '+96522456789'],
])(
  'sends a number that the shop can call: %s',
  async (_, defaultCountryCode, phoneLength, typed, dialled) => {
    const call = vi.fn<Functions['call']>().mockResolvedValue(undefined);
    const { type, press } = await openScreen(ContactFormComponent, {
      environment: { defaultCountryCode, phoneLength },
      providers: [{ provide: Functions, useValue: { call } }],
    });
    await type('ion-input:nth-of-type(1)', 'Asha');
    await type('ion-input:nth-of-type(2)', typed);
    await type('ion-input:nth-of-type(3)', 'asha@example.com');
    await type('ion-textarea', 'Do you ship to Kochi?');
    await press('ion-button');
    expect(call.mock.lastCall?.[1]).toMatchObject({ phoneNo: dialled });
  },
);

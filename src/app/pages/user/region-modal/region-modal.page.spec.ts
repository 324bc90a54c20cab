import type { WithId } from '#domain/cloud/values';
import type { Region } from '#domain/region/region';
import type { SelectedRegion } from '#domain/region/selected-region';
import { openScreen } from '../../testing/open-screen.ts';
import RegionModalPage from './region-modal.page.ts';

const region = (id: string, pincodes: Region['pincodes'], vendorId?: string): WithId<Region> => ({
  ...{ id, name: id, active: true, pincodes, vendorId, createdAt: new Date() },
});
const regions = [region('city', [682011, 682017], 'vera'), region('coast', [])];
const choice = (id: string, pincode: number | null, vendorId: string | null = null): SelectedRegion => ({
  ...{ id, name: id, pincode, vendorId },
});

const stored = () => JSON.parse(localStorage.getItem('CapacitorStorage.region') ?? 'null');

it.each<[string, id: string, pincode: string, kept: SelectedRegion | null]>([
  ['one of its pincodes', 'city', ' 682017 ', choice('city', 682017, 'vera')],
  ['a pincode in Hindi digits', 'city', '६८२०११', choice('city', 682011, 'vera')],
  ['a pincode outside the region', 'city', '695001', null],
  ['no pincode where one is needed', 'city', '', null],
  ['a zero where a pincode is needed', 'city', '0', null],
  ['no pincode where none is needed', 'coast', '', choice('coast', null)],
  ['a zero where none is needed', 'coast', '0', choice('coast', null)],
  ['any pincode where none is needed', 'coast', '688001', choice('coast', 688001)],
  ['a deleted region', 'hills', '682011', null],
])('saves only a valid selection: %s', async (_, id, pincode, expected) => {
  const screen = await openScreen(RegionModalPage, {
    inputs: { regions },
    stored: { region: choice(id, null) },
  });
  localStorage.clear();
  await screen.type('ion-input', pincode);
  const apply = screen.find<HTMLIonButtonElement>('ion-footer ion-button');
  if (!apply.disabled) await screen.press('ion-footer ion-button');
  expect(stored()).toEqual(expected);
  expect(!!screen.find('[role=alert]')).toBe(pincode === '695001');
});

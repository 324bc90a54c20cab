import { ListFilterPipe } from './list-filter.pipe.ts';

const ravi = { name: 'Ravi', wallet: { balance: 120 }, active: true, referrer: null };
const meera = { name: 'Meera', defaultAddress: { city: 'Raipur' }, joined: new Date('2026-03-01') };

it.each([
  ['', [ravi, meera], 'no text: everybody'],
  ['RA', [ravi, meera], 'a name, and a city inside the address'],
  ['12', [ravi], 'a part of a number'],
  ['true', [ravi], 'a flag'],
  ['2026-03', [meera], 'a date'],
  ['gmt', [], 'but not the time zone that every date names'],
  ['null', [], 'nor a field without a value'],
])('"%s" finds %j: %s', (text, found) => {
  expect(new ListFilterPipe().transform([ravi, meera], text)).toEqual(found);
});

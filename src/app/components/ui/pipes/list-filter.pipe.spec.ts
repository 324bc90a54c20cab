import { ListFilterPipe } from './list-filter.pipe.ts';

const photo = { url: 'https://shop.example/files/1.webp', thumb: '/files/2.webp' };
const ravi = { name: 'Ravi', wallet: { balance: 120 }, active: true, referrer: null, photo };
const meera = { name: 'Meera', defaultAddress: { city: 'Raipur' }, joined: new Date('2026-03-01') };

it.each([
  ['', [ravi, meera], 'an empty search matches everything'],
  ['RA', [ravi, meera], 'matches a name and a nested city'],
  ['12', [ravi], 'matches part of a number'],
  ['true', [ravi], 'matches a boolean'],
  ['2026-03', [meera], 'matches a date'],
  ['gmt', [], 'ignores the time zone of dates'],
  ['web', [], 'ignores the addresses of images'],
  ['null', [], 'ignores null fields'],
])('"%s" finds %j: %s', (text, found) => {
  expect(new ListFilterPipe().transform([ravi, meera], text)).toEqual(found);
});

import type { Documents } from './documents.ts';
import { LivePager } from './live-pager.ts';

it('delivers what has changed together with the end of the list', async () => {
  let deliver: (ids: string[]) => void = () => undefined;
  const watchWithFirstResult = (_: string, __: object, onRows: (rows: { id: string }[]) => void) => {
    deliver = ids => onRows(ids.map(id => ({ id })));
    return { stop: () => undefined, firstResult: Promise.resolve() };
  };
  const events: string[] = [];
  const pager = new LivePager(
    { watchWithFirstResult } as unknown as Documents,
    'orders',
    {},
    {
      onRows: rows => events.push(rows.map(({ id }) => id).join()),
      onEmpty: () => events.push('empty'),
      onEnd: () => events.push('end'),
    },
  );
  await pager.loadFirstPage(20);
  deliver(['a', 'b']);
  await pager.loadMore(20);
  deliver(['a']);
  await pager.loadMore(20);
  deliver([]);
  expect(events).toEqual(['a,b', 'a', 'end', 'empty', 'end']);
});

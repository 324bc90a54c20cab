import type { Documents } from './documents.ts';
import { LivePager } from './live-pager.ts';

function createPager() {
  let deliver: (ids: string[]) => void = () => undefined;
  const limits: (number | undefined)[] = [];
  const watchWithFirstResult = (
    _: string,
    { limit }: { limit?: number },
    onRows: (rows: { id: string }[]) => void,
  ) => {
    limits.push(limit);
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
  return { pager, limits, events, deliver: (...ids: string[]) => deliver(ids) };
}

it('delivers what has changed together with the end of the list', async () => {
  const { pager, events, deliver } = createPager();
  await pager.loadFirstPage(20);
  deliver('a', 'b');
  await pager.loadMore(20);
  deliver('a');
  await pager.loadMore(20);
  deliver();
  expect(events).toEqual(['a,b', 'a', 'end', 'empty', 'end']);
});

it('keeps its length if the user leaves the list again before it has loaded', async () => {
  const { pager, limits, events, deliver } = createPager();
  await pager.reload(1);
  deliver('a');
  await pager.loadMore(1);
  deliver('a', 'b');
  await pager.reload(1);
  await pager.reload(1);
  deliver('a', 'b');
  expect(limits).toEqual([1, 2, 2, 2]);
  expect(events).toEqual(['a', 'a,b', 'a,b']);
});

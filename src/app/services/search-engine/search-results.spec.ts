import { SearchResults } from './search-results.ts';

it.each([
  ['reports the failure of the current search', false],
  ['ignores the failure of a search that another one has replaced', true],
])('%s', async (_, isReplaced) => {
  const results = new SearchResults({ onResults: vi.fn(), onEmpty: vi.fn(), onEnd: vi.fn() });
  const added = results.add(0, Promise.reject(new Error('Timed out')));
  if (isReplaced) results.reset();
  await (isReplaced ? expect(added).resolves.toBeUndefined() : expect(added).rejects.toThrow('Timed out'));
});

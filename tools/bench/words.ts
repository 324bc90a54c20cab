const syllables = 'ba ko ri ta ne lu sha mi do pe ga vi so ra nu ke la ti mo ja'.split(' ');

/** 18,000 distinct words, about the vocabulary of a large catalog. */
const words = Array.from({ length: 18_000 }, (_, number) => {
  let word = '';
  for (let rest = number + 400; rest; rest = Math.floor(rest / 20)) word += syllables[(rest * 7) % 20];
  return word;
});

/** Returns words with a skewed distribution: a few are very common, most are rare. Deterministic per seed. */
export const generateWords = (seed: number, count: number): string[] =>
  Array.from({ length: count }, (_, index) => {
    const chance = (Math.imul(seed * 31 + index * 7919 + 1, 0x9e3779b1) >>> 0) / 2 ** 32;
    return words[Math.floor(words.length ** chance)]!;
  });

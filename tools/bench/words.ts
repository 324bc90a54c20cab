const syllables = 'ba ko ri ta ne lu sha mi do pe ga vi so ra nu ke la ti mo ja'.split(' ');

/** As many as a large shop's names are made of: 18,000, none like another by more than chance. */
const words = Array.from({ length: 18_000 }, (_, number) => {
  let word = '';
  for (let rest = number + 400; rest; rest = Math.floor(rest / 20)) word += syllables[(rest * 7) % 20];
  return word;
});

/** Some words stand in very many names, and most in a few. The same seed gives the same words. */
export const wordsFrom = (seed: number, count: number): string[] =>
  Array.from({ length: count }, (_, place) => {
    const chance = (Math.imul(seed * 31 + place * 7919 + 1, 0x9e3779b1) >>> 0) / 2 ** 32;
    return words[Math.floor(words.length ** chance)]!;
  });

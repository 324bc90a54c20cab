import createBidi from 'bidi-js';
import { defaultFont, type Font, type FontFinder } from './fonts.ts';

/** A piece of a line in one font and one direction. */
export interface TextRun {
  text: string;
  font: Font;
  /** The bidirectional embedding level. */
  level: number;
}

const bidi = createBidi();
const REPLACEMENT_CHARACTER = '\uFFFD';

/** Splits a line into runs, ordered from left to right. pdfkit has neither font fallback nor bidirectional layout. */
export function toTextRuns(line: string, fonts: FontFinder): TextRun[] {
  return reorder(splitIntoRuns(line, fonts)).map(fixDirection);
}

function splitIntoRuns(line: string, fonts: FontFinder): TextRun[] {
  const { levels } = bidi.getEmbeddingLevels(line);
  const runs: TextRun[] = [];
  let offset = 0;
  for (const character of line) {
    const last = runs.at(-1);
    const level = levels[offset]!;
    offset += character.length;
    if (/\p{Bidi_Control}/u.test(character)) continue; // Only the levels depend on it.
    const font = fonts.find(character);
    // Marks and joiners are shaped together with their letter.
    const isAttached = /[\p{Mark}\p{Join_Control}]/u.test(character);
    if (last && (isAttached ? last.font.covers(character) : last.font === font && last.level === level)) {
      last.text += character;
    } else if (!/\p{Default_Ignorable_Code_Point}/u.test(character)) {
      runs.push({ text: font ? character : REPLACEMENT_CHARACTER, font: font ?? defaultFont, level });
    }
  }
  return runs;
}

/** Rule L2 of the Unicode bidirectional algorithm: reverses each sequence of runs at or above every level. */
function reorder(runs: readonly TextRun[], level = 0): TextRun[] {
  const groups: (TextRun | TextRun[])[] = [];
  for (const run of runs) {
    const last = groups.at(-1);
    if (run.level === level) groups.push(run);
    else if (Array.isArray(last)) last.push(run);
    else groups.push([run]);
  }
  if (level % 2) groups.reverse();
  return groups.flatMap(group => (Array.isArray(group) ? reorder(group, level + 1) : group));
}

/** The font engine reverses exactly the runs in Arabic script. That is wrong for its digits, and misses punctuation. */
function fixDirection(run: TextRun): TextRun {
  const isRightToLeft = run.level % 2 === 1;
  if (isRightToLeft === /\p{Script=Arabic}/u.test(run.text)) return run;
  const characters = [...run.text].reverse();
  return {
    ...run,
    text: characters.map(character => bidi.getMirroredCharacter(character) ?? character).join(''),
  };
}

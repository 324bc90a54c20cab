declare module 'bidi-js' {
  interface Bidi {
    /** Returns the level of each UTF-16 code unit. Odd levels run from right to left. */
    getEmbeddingLevels(text: string): { levels: Uint8Array };
    getMirroredCharacter(character: string): string | null;
  }
  export default function createBidi(): Bidi;
}

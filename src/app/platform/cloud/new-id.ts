const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

/** Generates a random document id that is unguessable and unique across clients. */
export function newId(): string {
  const randomValues = crypto.getRandomValues(new Uint32Array(20));
  return Array.from(randomValues, number => ALPHABET[number % ALPHABET.length]).join('');
}

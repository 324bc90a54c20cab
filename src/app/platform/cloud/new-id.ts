const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

/** For a new document; nobody can guess it and no two phones make the same. */
export function newId(): string {
  const chance = crypto.getRandomValues(new Uint32Array(20));
  return Array.from(chance, number => letters[number % letters.length]).join('');
}

/** What keeps the shop closed until its owner mends it. It is told without the place in the code. */
export class StartupError extends Error {}

/** Links to a product or from a friend end in an id and one more character, a slash. */
export const parseLinkId = (deepLink: string) => deepLink.slice(1, -1).split('/').at(-1)!;

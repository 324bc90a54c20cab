/** Extracts the id from a product or referral link, which ends in the id and a trailing slash. */
export const parseLinkId = (deepLink: string) => deepLink.slice(1, -1).split('/').at(-1)!;

/** Links below these paths open the installed app. The Android project lists them, too. */
export const deepLinkPaths = ['/product-details/', '/invite/'] as const;

/** Extracts the id from a product or referral link, which ends in the id and a trailing slash. */
export const parseLinkId = (deepLink: string) => deepLink.slice(1, -1).split('/').at(-1)!;

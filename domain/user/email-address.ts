/**
 * What the shop takes as an e-mail address: words joined by single dots or hyphens on both sides of the "@", and an
 * ending of two or three letters. Written so that a long text costs no more than reading it once.
 */
const emailAddress = /^\w+(?:[.-]\w+)*@\w+(?:[.-]\w+)*\.\w{2,3}$/;

export const isEmailAddress = (text: string) => emailAddress.test(text);

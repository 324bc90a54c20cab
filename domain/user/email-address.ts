/**
 * Accepts words joined by single dots or hyphens on both sides of the "@", and a top-level domain of two or three
 * letters. Written to avoid catastrophic backtracking on long input.
 */
const emailAddress = /^\w+(?:[.-]\w+)*@\w+(?:[.-]\w+)*\.\w{2,3}$/;

export const isEmailAddress = (text: string) => emailAddress.test(text);

/**
 * Accepts words joined by single dots, hyphens or plus signs before the "@", and a domain that ends in at least two
 * letters. Written to avoid catastrophic backtracking on long input.
 */
const emailAddress = /^\w+(?:[.+-]\w+)*@\w+(?:(?:\.|-+)\w+)*\.[a-z]{2,63}$/i;

export const isEmailAddress = (text: string) => emailAddress.test(text);

const rightToLeft = ['ar', 'fa', 'sd', 'ur'];

/** The direction of the writing in a language, and of the layout. */
export const textDirection = (language: string) => (rightToLeft.includes(language) ? 'rtl' : 'ltr');

const rightToLeft = ['ar', 'fa', 'sd', 'ur'];

export const textDirection = (language: string) => (rightToLeft.includes(language) ? 'rtl' : 'ltr');

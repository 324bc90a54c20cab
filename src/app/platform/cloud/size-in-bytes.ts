const encoder = new TextEncoder();

export const sizeInBytes = (text: string): number => encoder.encode(text).length;

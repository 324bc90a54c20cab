/** Whether Enter only accepts a suggestion of an input method, for example in Japanese. */
export const acceptsSuggestion = (event: Event): boolean => (event as KeyboardEvent).isComposing;

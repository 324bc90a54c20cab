/** The code of a key that an input method has handled. */
const HANDLED_KEY_CODE = 229;

/** Whether Enter only accepts a suggestion of an input method, for example in Japanese. */
export const acceptsSuggestion = (event: Event): boolean => {
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- Safari ends the composition before it sends the key
  const { isComposing, keyCode } = event as KeyboardEvent;
  return isComposing || keyCode === HANDLED_KEY_CODE;
};

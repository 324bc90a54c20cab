import type { LabelService } from '#app/platform/labels/label.service';

/**
 * Returns the message for a text that is longer than the server accepts, or undefined. Fields for long texts are checked with
 * this when they are sent, because a `maxlength` would silently cut off the end of a pasted text.
 */
export const findExcessLength = (
  labels: LabelService,
  text: string,
  maxLength: number,
): string | undefined =>
  text.length > maxLength ? labels.get('ADMIN_KIT.max_length', { maxLength }) : undefined;

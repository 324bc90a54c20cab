import { validate, type SchemaPath } from '@angular/forms/signals';
import type { StoredImage } from '#domain/product/image';

/** A form rule: the image field must not be empty while the switch is on. */
export function requireImageWhile(
  isOn: SchemaPath<boolean>,
  image: SchemaPath<Partial<StoredImage>>,
  message: string,
): void {
  validate(image, ({ value, valueOf }) =>
    valueOf(isOn) && !value().url ? { kind: 'required', message } : undefined,
  );
}

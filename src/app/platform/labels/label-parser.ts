import { Service } from '@angular/core';
import { type InterpolationContext, TranslateDefaultParser } from '@ngx-translate/core';
import { textDirection } from '#domain/language/text-direction';

/** Wraps interpolated values in bidi isolates for right-to-left languages, so "₹50.00" does not become "50.00₹". */
@Service()
export class LabelParser extends TranslateDefaultParser {
  protected override formatValue(value: unknown, context?: InterpolationContext): string | undefined {
    const text = super.formatValue(value, context);
    const needsIsolation = text && context?.lang && textDirection(context.lang) === 'rtl';
    return needsIsolation ? `\u2068${text}\u2069` : text;
  }
}

import { Service } from '@angular/core';
import { type InterpolationContext, TranslateDefaultParser } from '@ngx-translate/core';
import { textDirection } from './text-direction.ts';

/** Amounts and names keep their own direction: between Arabic words, "₹50.00" would turn into "50.00₹". */
@Service()
export class LabelParser extends TranslateDefaultParser {
  protected override formatValue(value: unknown, context?: InterpolationContext): string | undefined {
    const text = super.formatValue(value, context);
    const isApart = text && context?.lang && textDirection(context.lang) === 'rtl';
    return isApart ? `\u2068${text}\u2069` : text;
  }
}

import { inject, Pipe, type PipeTransform } from '@angular/core';
import { NumberNotation } from '#app/platform/labels/number-notation';

/** Writes the numbers among the parameters of an error as they have to be typed: "1250,5 or less" in German. */
@Pipe({ name: 'typedNumbers', pure: false /* the language can change while a page is open */ })
export class TypedNumbersPipe implements PipeTransform {
  private readonly notation = inject(NumberNotation);

  transform(parameters: object): object {
    const write = (value: unknown) => (typeof value === 'number' ? this.notation.write(value) : value);
    return Object.fromEntries(Object.entries(parameters).map(([name, value]) => [name, write(value)]));
  }
}

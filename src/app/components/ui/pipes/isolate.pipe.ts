import { Pipe, type PipeTransform } from '@angular/core';

/** Does for a label's parameter what `<bdi>` does in a template: "10:00 AM" keeps its order in right-to-left text. */
@Pipe({ name: 'isolate' })
export class IsolatePipe implements PipeTransform {
  transform(text: string): string {
    return `\u2068${text}\u2069`;
  }
}

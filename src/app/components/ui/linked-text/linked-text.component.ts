import { Component, computed, input } from '@angular/core';
import { splitLinks } from '#domain/text/split-links';

/** Shows a user's text as typed, with its line breaks, and with web addresses as links. Markup is never interpreted. */
@Component({
  selector: 'app-linked-text',
  template: `
    @for (segment of segments(); track $index) {
      @if (segment.href) {
        <a target="_blank" rel="noopener noreferrer" [href]="segment.href" [textContent]="segment.text"></a>
      } @else {
        <span [textContent]="segment.text"></span>
      }
    }
  `,
  host: { dir: 'auto' },
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
      white-space: pre-wrap;
      user-select: text;
    }
    a {
      color: inherit;
      text-decoration: underline;
    }
  `,
})
export class LinkedTextComponent {
  readonly text = input.required<string>();
  protected readonly segments = computed(() => splitLinks(this.text().trim()));
}

import { Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { cleanHtml } from './clean-html.ts';

/**
 * Sanitizes rich text for display: `<div [innerHTML]="text | safeHtml"></div>`.
 * Angular's built-in sanitizer strips all inline styles, which would lose text alignment.
 * This is the only place that calls bypassSecurityTrustHtml.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(html: string | undefined): SafeHtml {
    return this.sanitizer.bypassSecurityTrustHtml(cleanHtml(html ?? ''));
  }
}

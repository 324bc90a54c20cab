import { Pipe, type PipeTransform, inject } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { cleanHtml } from './clean-html.ts';

/**
 * Shows what somebody wrote in the rich-text editor: `<div [innerHTML]="text | safeHtml"></div>`.
 * Angular's own cleaning would take every style with it, and centred text would come out at the side.
 * This is the one place that calls bypassSecurityTrustHtml.
 */
@Pipe({ name: 'safeHtml' })
export class SafeHtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(html: string | undefined): SafeHtml {
    return this.sanitizer.bypassSecurityTrustHtml(cleanHtml(html ?? ''));
  }
}

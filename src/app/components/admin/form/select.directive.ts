import { Directive, ElementRef, inject } from '@angular/core';

/**
 * Opens the list of a select with the keyboard, as a Mac does. Elsewhere, each arrow key would choose another option, and a
 * screen that saves a choice at once would save them all.
 */
@Directive({ selector: 'select', host: { '(keydown)': 'openList($event)' } })
export class SelectDirective {
  private readonly select = inject<ElementRef<HTMLSelectElement>>(ElementRef).nativeElement;

  protected openList(event: KeyboardEvent): void {
    const isCommand = event.ctrlKey || event.metaKey || event.altKey;
    // Safari has no `showPicker`.
    if (isCommand || !/^(Arrow|Page|Home|End|.$)/.test(event.key) || !('showPicker' in this.select)) return;
    event.preventDefault();
    this.select.showPicker();
  }
}

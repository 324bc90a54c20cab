import { Component, inject } from '@angular/core';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Explains why a footer's button is disabled while the server cannot be reached. */
@Component({
  selector: 'app-offline-note',
  imports: [IonIcon, TranslatePipe],
  host: { role: 'status' },
  template: `
    @if (isOffline()) {
      <p>
        <ion-icon name="cloud-offline-outline" aria-hidden="true" />
        {{ 'SHARED.offline' | translate }}
      </p>
    }
  `,
  styles: `
    p {
      display: flex;
      align-items: center;
      gap: var(--space-s);
      margin: 0;
      padding: var(--space-s) var(--page-margin);
      background: var(--warn-soft);
      color: var(--warn);
      font-size: var(--text-s);
      font-weight: 600;
    }
    ion-icon {
      flex: none;
      font-size: 18px;
    }
  `,
})
export class OfflineNoteComponent {
  protected readonly isOffline = inject(Connectivity).isOffline;
}

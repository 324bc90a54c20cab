import { Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import type { Topic } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { EmptyStateComponent } from '../empty-state/empty-state.component.ts';

/** Live queries retry silently while offline, so show the retry button after this long. */
const LOADING_TIMEOUT_MS = 10_000;

/**
 * Shows a spinner while a request is pending, and a retry button when it fails or times out:
 * `<app-loading-state for="user:getAllSavedAddresses" (retry)="getAddresses()" />`.
 * Projected content, such as a skeleton, replaces the spinner.
 */
@Component({
  selector: 'app-loading-state',
  imports: [EmptyStateComponent, IonButton, IonSpinner, TranslatePipe],
  template: `
    @if (hasFailed()) {
      <app-empty-state
        icon="cloud-offline-outline"
        [title]="(connectivity.isOffline() ? 'SHARED.offline' : 'SHARED.some_issue_msg') | translate"
      >
        <ion-button fill="outline" (click)="retryRequest()">{{ 'SHARED.retry' | translate }}</ion-button>
      </app-empty-state>
    } @else {
      <ng-content>
        <ion-spinner name="dots" [attr.aria-label]="'SHARED.please_wait' | translate" />
      </ng-content>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-spinner {
      display: block;
      margin: 20vh auto;
    }
  `,
})
export class LoadingStateComponent {
  readonly for = input<Topic>();
  /**
   * Reports the failure of a request that does not go over the bus. It has to end when the request is repeated: use the
   * `status()` of a resource, because its `error()` stays until then.
   */
  readonly failed = input(false);
  readonly retry = output();

  protected readonly connectivity = inject(Connectivity);
  private readonly isRequestFailed = signal(false);
  /** Whether the request failed, timed out or cannot be sent. Public so that the page can show the state elsewhere too. */
  readonly hasFailed = computed(
    () => this.isRequestFailed() || this.failed() || this.connectivity.isOffline(),
  );
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    screenBus('loading-state').on('requestFailed', request => {
      if (request === this.for()) this.isRequestFailed.set(true);
    });
    this.connectivity.onReconnect(() => this.retryRequest());
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
    this.startTimer();
  }

  retryRequest(): void {
    this.isRequestFailed.set(false);
    this.startTimer();
    this.retry.emit();
  }

  private startTimer(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.isRequestFailed.set(true), LOADING_TIMEOUT_MS);
  }
}

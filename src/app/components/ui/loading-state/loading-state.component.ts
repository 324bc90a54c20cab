import { Component, DestroyRef, inject, input, output, signal } from '@angular/core';
import { IonButton, IonSpinner } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Topic } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '../empty-state/empty-state.component.ts';

/** Milliseconds. A live list goes on trying without a network, and says nothing of it. */
const patience = 10_000;

/**
 * Stands where an answer will be shown, until the page has it. When the request fails or takes too long, the person
 * may ask again: `<app-waiting for="user:getAllSavedAddresses" (retry)="getAddresses()" />`. What is put inside, such as
 * grey shapes, stands there in place of the dots.
 */
@Component({
  selector: 'app-waiting',
  imports: [EmptyStateComponent, IonButton, IonSpinner, TranslatePipe],
  template: `
    @if (isInVain()) {
      <app-empty-state icon="cloud-offline-outline" [title]="'SHARED.some_issue_msg' | translate">
        <ion-button fill="outline" (click)="askAgain()">{{ 'SHARED.retry' | translate }}</ion-button>
      </app-empty-state>
    } @else {
      <ng-content><ion-spinner name="dots" /></ng-content>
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
  readonly for = input.required<Topic>();
  readonly retry = output();

  /** The page may show it elsewhere, too. */
  readonly isInVain = signal(false);
  private end: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    screenBus('waiting').on('requestFailed', request => {
      if (request === this.for()) this.isInVain.set(true);
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.end));
    this.wait();
  }

  askAgain(): void {
    this.isInVain.set(false);
    this.wait();
    this.retry.emit();
  }

  private wait(): void {
    clearTimeout(this.end);
    this.end = setTimeout(() => this.isInVain.set(true), patience);
  }
}

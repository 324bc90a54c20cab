import { Component, input } from '@angular/core';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { IonContent } from '#app/platform/ionic';

export interface Policy {
  name: string;
  /** Rich text. */
  content: string;
}

/** A modal with the text of one policy. */
@Component({
  selector: 'app-policy-modal',
  imports: [IonContent, ModalHeaderComponent, SafeHtmlPipe],
  template: `
    <app-modal-header [headerTxt]="policy()?.name ?? ''" />
    <ion-content class="ion-padding">
      <div class="rich-text" [innerHTML]="policy()?.content | safeHtml"></div>
    </ion-content>
  `,
  styles: `
    ion-content {
      --background: var(--color-surface);
      line-height: 1.6;
    }
  `,
})
export default class PolicyModalPage {
  readonly policy = input<Policy>();
}

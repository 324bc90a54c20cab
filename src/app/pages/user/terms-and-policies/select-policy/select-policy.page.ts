import { Component, inject, signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent, IonItem, IonLabel, IonList } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import type { Policy } from '../policy-modal/policy-modal.page.ts';

/** Each policy's field and title, in display order. */
const policyTitles = [
  ['terms', 'terms_conditions'],
  ['privacy', 'privacy_policy'],
  ['cancel', 'cancellation_policy'],
  ['refund', 'refund_policy'],
  ['shipping', 'shipping_delivery'],
] as const;

/** Lists the policies that the shop has written. */
@Component({
  selector: 'app-select-policy',
  imports: [
    EmptyStateComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'SELECT_POLICY.header_text' | translate" />
    <ion-content>
      @if (allPolicies(); as policies) {
        @if (policies.length) {
          <ion-list inset>
            @for (policy of policies; track policy.name) {
              <ion-item button detail (click)="selectPolicy(policy)">
                <ion-label>{{ policy.name }}</ion-label>
              </ion-item>
            }
          </ion-list>
        } @else {
          <app-empty-state icon="document-text-outline" [title]="'SELECT_POLICY.no_content' | translate" />
        }
      } @else {
        <app-loading-state for="admin-settings:getTermsAndPrivacyData" (retry)="load()" />
      }
    </ion-content>
  `,
})
export default class SelectPolicyPage {
  protected readonly allPolicies = signal<readonly Policy[] | undefined>(undefined);

  private readonly bus = screenBus('select-policy-page');
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);

  constructor() {
    this.bus.on('admin-settings:publishTermsAndPrivacyData', policies =>
      this.allPolicies.set(
        policyTitles
          .map(([field, title]) => ({
            name: this.labels.labels.SELECT_POLICY[title],
            content: policies[field] ?? '',
          }))
          .filter(({ content }) => content),
      ),
    );
    this.load();
  }

  protected load(): void {
    this.bus.publish('admin-settings:getTermsAndPrivacyData');
  }

  protected selectPolicy(policy: Policy): void {
    void this.modals.open('policy-modal', { componentProps: { policy } });
  }
}

import { Component, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { activePageBus } from '#app/bus/screen-bus';
import { SubscriptionActions } from '#app/components/subscription/subscription-actions';
import { SubscriptionCardComponent } from '#app/components/subscription/subscription-card.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, NavController } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** The customer's subscriptions, newest first. */
@Component({
  selector: 'app-user-subscriptions',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    SubscriptionCardComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'USER_SUBSCRIPTIONS.header_text' | translate" />

    <ion-content class="ion-padding">
      @if (subscriptions(); as rows) {
        @for (row of rows; track row.id) {
          <ion-card>
            <app-subscription-card
              labels="USER_SUBSCRIPTIONS"
              [subscription]="row"
              (toggled)="actions.toggleActive(row, $index)"
              (removed)="actions.removeSubConfirm(row, $index)"
            >
              @if (row.postponed?.reason === 'unpaid' && row.postponed?.orderId; as orderId) {
                <ion-button slot="postponed" size="small" (click)="openOrder(orderId)">
                  {{ 'CHAT_BOT.view_order' | translate }}
                </ion-button>
              }
            </app-subscription-card>
          </ion-card>
        } @empty {
          <app-empty-state
            leadsToShop
            icon="repeat"
            [title]="'USER_SUBSCRIPTIONS.no_subscriptions' | translate"
          />
        }
      } @else {
        <app-loading-state for="product-subscriptions:getSubscriptionsOfUser" (retry)="load()" />
      }
    </ion-content>
  `,
})
export default class UserSubscriptionsPage {
  protected readonly subscriptions = signal<readonly WithId<ProductSubscription>[] | undefined>(undefined);
  protected readonly actions = new SubscriptionActions(this.subscriptions, 'USER_SUBSCRIPTIONS', () =>
    this.load(),
  );

  private readonly bus = activePageBus('user-subscriptions-page');
  private readonly navigation = inject(NavController);

  ionViewWillEnter(): void {
    this.bus.on('product-subscriptions:publishSubscriptionsOfUser', rows => this.subscriptions.set(rows));
    this.load();
  }

  /** The order offers the payment. */
  protected openOrder(orderId: number): void {
    void this.navigation.navigateForward('user-order-details', { state: { orderId } });
  }

  protected load(): void {
    this.bus.publish('product-subscriptions:getSubscriptionsOfUser');
  }
}

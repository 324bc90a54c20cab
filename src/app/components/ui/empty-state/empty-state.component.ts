import { booleanAttribute, Component, inject, input } from '@angular/core';
import { IonButton, IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/**
 * Placeholder for an empty list: an icon, a title and an action button. `leadsToShop` adds the button "Start shopping";
 * any other is projected.
 */
@Component({
  selector: 'app-empty-state',
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `
    <ion-icon [name]="icon()" aria-hidden="true" />
    <h2>{{ title() }}</h2>
    @if (leadsToShop()) {
      <ion-button (click)="startShopping()">{{ 'USER_CART.start_shopping' | translate }}</ion-button>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      min-block-size: 60%;
      padding: 32px;
      text-align: center;
    }
    ion-icon {
      padding: 20px;
      border-radius: var(--radius-full);
      background: var(--brand-soft);
      color: var(--brand);
      font-size: 40px;
    }
    h2 {
      margin-block: var(--space-l);
      font-size: var(--text-l);
      font-weight: 700;
    }
  `,
})
export class EmptyStateComponent {
  readonly icon = input.required<string>();
  readonly title = input.required<string>();
  readonly leadsToShop = input(false, { transform: booleanAttribute });

  private readonly navigation = inject(NavController);

  protected startShopping(): void {
    void this.navigation.navigateRoot('tabs');
  }
}

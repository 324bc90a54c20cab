/*
 * Shows the customers' subscriptions and edits the rules for new ones. The subscriptions come
 * through a resource list, whose rows and reload function are shared with the row actions. The
 * settings take a separate path: the constructor subscribes to them, requests them and loads each
 * answer into the editor, which sends back what was changed.
 */
import { Component, inject, signal } from '@angular/core';
import { max, min, required } from '@angular/forms/signals';
import { planTypes } from '#domain/subscription/subscription-plan';
import { MAX_PLAN_LENGTH, type SubscriptionSettings } from '#domain/subscription/subscription-settings';
import { screenBus } from '#app/bus/screen-bus';
import { ADMIN_KIT, AdminActions, Editor, ResourceList } from '#app/components/admin/index';
import { SubscriptionActions } from '#app/components/subscription/subscription-actions';
import { SubscriptionCardComponent } from '#app/components/subscription/subscription-card.component';
import { NavController } from '#app/platform/ionic';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';

/**
 * A function, so that each of the three ranges gets an object of its own. Null stands for a field
 * that is not filled in yet.
 */
const emptyRange = (): { min: number | null; max: number | null } => ({ min: null, max: null });

/** Every customer's subscriptions, and the shop's rules for new ones. */
@Component({
  selector: 'app-product-subscriptions',
  imports: [ADMIN_KIT, RichLabelComponent, SubscriptionCardComponent],
  templateUrl: './product-subscriptions.page.html',
  styles: `
    app-subscription-card + app-subscription-card {
      border-block-start: 1px solid var(--color-divider);
    }
    .customer {
      margin: 2px 0 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    .customer a {
      color: var(--brand-strong);
      font-weight: 600;
    }
  `,
})
export default class ProductSubscriptionsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('product-subscriptions-page');
  private readonly navigation = inject(NavController);

  protected readonly planTypes = planTypes;
  protected readonly tab = signal(0);
  protected readonly subscriptions = new ResourceList({
    request: limit => ['product-subscriptions:getSubscriptions', limit],
    rows: 'product-subscriptions:publishSubscriptions',
  });
  /**
   * Relies on the list above, so the two fields must keep this order.
   */
  protected readonly rowActions = new SubscriptionActions(
    this.subscriptions.all,
    'PRODUCT_SUBSCRIPTIONS',
    () => this.subscriptions.load(),
  );
  protected readonly editor = new Editor({
    defaults: {
      isActive: false,
      isCashAllowed: false,
      dailyDeliveries: emptyRange(),
      weeklyDeliveries: emptyRange(),
      monthlyDeliveries: emptyRange(),
    },
    rules: form => {
      const message = 'PRODUCT_SUBSCRIPTIONS.please_fill_all_the_details';
      // Daily, weekly and monthly deliveries follow the same rules, and both ends of each range
      // must be filled in.
      for (const range of [form.dailyDeliveries, form.weeklyDeliveries, form.monthlyDeliveries]) {
        required(range.min, { message });
        required(range.max, { message });
        min(range.min, 1, { message });
        // The upper end may not be below the lower one: with min 5, a max of 4 is refused and 5 is
        // accepted. While min is empty or 0, the bound is 1.
        min(range.max, ({ valueOf }) => valueOf(range.min) || 1);
        // Capping the upper end is enough, since the lower one cannot exceed it.
        max(range.max, MAX_PLAN_LENGTH);
      }
    },
    // The form allows null in its ranges, so the cast relies on the required rules having turned
    // down empty fields.
    save: changes =>
      this.actions.send('product-subscriptions:saveSettings', changes as Partial<SubscriptionSettings>),
    savedText: 'PRODUCT_SUBSCRIPTIONS.settings_has_been_saved_successfully',
  });

  constructor() {
    // Settings that are switched off and have no daily maximum count as not filled in, and an
    // empty object is loaded instead. With isActive false and a maximum of 30, the settings are
    // loaded as they are.
    this.bus.on('product-subscriptions:publishSettings', settings =>
      this.editor.load(settings.isActive || settings.dailyDeliveries.max ? settings : {}),
    );
    // Comes after the subscription, so that the answer finds its handler even if it arrives at
    // once.
    this.loadSettings();
  }

  protected loadSettings(): void {
    this.bus.publish('product-subscriptions:getSettings');
  }

  protected messageUser(userId: string): void {
    void this.navigation.navigateForward('admin-chat', { state: { userId } });
  }
}

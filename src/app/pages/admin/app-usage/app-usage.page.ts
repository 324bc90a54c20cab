import { Component, computed, signal } from '@angular/core';
import type { AnalyticsCounters, CounterName } from '#domain/analytics/analytics-counters';
import { activePageBus } from '#app/bus/screen-bus';
import { ADMIN_KIT } from '#app/components/admin/index';
import { LocalNumberPipe } from '#app/components/ui/pipes/local-number.pipe';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { counterTopics } from '#app/services/analytics/analytics.topics';

const cards = [
  { name: 'products', label: 'ADMIN_PRODUCTS.header_text', icon: 'cube-outline' },
  { name: 'users', label: 'ADMIN_ALLUSERS.users', icon: 'people-outline' },
  { name: 'sms', label: 'APP_USAGE.sms', icon: 'chatbox-outline' },
  { name: 'emails', label: 'CONTACT.email', icon: 'mail-outline' },
] as const;

/** The shop's usage counters, each with its allowance if it has one. */
@Component({
  selector: 'app-app-usage',
  imports: [ADMIN_KIT, IonIcon, LocalNumberPipe, TranslatePipe],
  template: `
    <app-admin-page menu heading="APP_USAGE.header_text">
      @if (analytics(); as analytics) {
        <ul>
          @for (counter of analytics; track counter.name) {
            <li class="card">
              <ion-icon aria-hidden="true" [name]="counter.icon" />
              <h2>{{ counter.label | translate }}</h2>
              <p dir="ltr">
                <b>{{ counter.count | localNumber }}</b>
                @if (counter.total) {
                  / {{ counter.total | localNumber }}
                }
              </p>
              @if (counter.total) {
                <div class="bar">
                  <div [style.inline-size.%]="(100 * counter.count) / counter.total"></div>
                </div>
              }
            </li>
          }
        </ul>
      } @else {
        <app-loading-state for="analytics:getProdcutsAnalytics" (retry)="load()" />
      }
    </app-admin-page>
  `,
  styleUrl: './app-usage.page.css',
})
export default class AppUsagePage {
  /** Undefined until every counter has arrived, so that none shows a false zero. */
  protected readonly analytics = computed(() => {
    const counters = this.counters();
    if (!cards.every(({ name }) => counters[name])) return undefined;
    return cards.map(card => ({ ...card, count: 0, total: 0, ...counters[card.name] }));
  });

  private readonly bus = activePageBus('app-usage-page');
  private readonly counters = signal<Partial<Record<CounterName, AnalyticsCounters>>>({});

  ionViewWillEnter(): void {
    for (const { name, response } of counterTopics)
      this.bus.on(response, counter => this.counters.update(all => ({ ...all, [name]: counter ?? {} })));
    this.load();
  }

  protected load(): void {
    for (const { request } of counterTopics) this.bus.publish(request);
  }
}

import { Component, computed, inject, input } from '@angular/core';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { DateLocale } from '#app/platform/labels/date-locale';
import { LabelService } from '#app/platform/labels/label.service';
import { TimeFormat } from '#app/platform/labels/time-format';
import { RefreshTimer } from '#app/platform/signals/refresh-timer';
import { TimeAgoPipe } from '../pipes/time-ago.pipe.ts';

/**
 * A relative time that stays current, for screens that remain open: "3 minutes ago". Where the device does not have the words
 * of the language, it is a date.
 */
@Component({
  selector: 'app-time-ago',
  template: `
    <time
      dir="auto"
      [attr.datetime]="date().toISOString()"
      [title]="format.date(date(), 'd MMM yyyy, h:mm a')"
      [textContent]="text()"
    ></time>
  `,
})
export class TimeAgoComponent {
  readonly date = input.required<Date>();

  private readonly clock = inject(ServerClock);
  private readonly timer = inject(RefreshTimer);
  private readonly labels = inject(LabelService);
  protected readonly format = inject(TimeFormat);
  private readonly locale = inject(DateLocale);
  protected readonly text = computed(() => {
    this.timer.tick();
    const locale = this.locale.known();
    if (!locale) return this.format.date(this.date(), 'd MMM yyyy, h:mm a');
    const justNow = this.labels.get('SHARED.just_now');
    return new TimeAgoPipe().transform(this.date(), locale, justNow, this.clock.now());
  });
}

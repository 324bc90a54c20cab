import { computed, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** How readers of the current language write numbers. */
@Service()
export class NumberNotation {
  private readonly language = inject(TranslateService).currentLang;

  /** The sign that groups thousands: 1.500 in German, 1,500 in English. */
  readonly thousandsSign = computed(() => findThousandsSign(this.language() ?? 'en'));
}

/** Without a language, the device's counts. */
export const findThousandsSign = (language?: string): string =>
  new Intl.NumberFormat(language, { numberingSystem: 'latn' })
    .formatToParts(1_000_000)
    .find(({ type }) => type === 'group')?.value ?? '';

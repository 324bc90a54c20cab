import { computed, inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** How readers of the current language write numbers. */
@Service()
export class NumberNotation {
  private readonly language = inject(TranslateService).currentLang;

  /** The sign that can group thousands: 1.500 in German, 1,500 in English. */
  readonly thousandsSign = computed(() => findThousandsSign(this.language() ?? 'en'));

  /** Returns the number as it has to be typed. */
  write(number: string | number): string {
    return String(number).replace('.', this.thousandsSign() === '.' ? ',' : '.');
  }
}

/**
 * Returns the one of dot and comma that does not separate the decimals. French groups thousands with spaces, but its readers
 * can mean 1500 by 1.500, too. Without a language, the device's counts.
 */
export function findThousandsSign(language?: string): '.' | ',' {
  const parts = new Intl.NumberFormat(language, { numberingSystem: 'latn' }).formatToParts(0.5);
  return parts.some(({ type, value }) => type === 'decimal' && value === ',') ? '.' : ',';
}

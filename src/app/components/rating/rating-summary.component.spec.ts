import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { RatingSummaryComponent } from './rating-summary.component.ts';

showLabelParameters();

it.each([
  ['en', '4.25'],
  ['de', '4,25'],
])('shows the average rating as the language %s writes it', async (language, average) => {
  TestBed.inject(TranslateService).use(language);
  const fixture = TestBed.createComponent(RatingSummaryComponent);
  fixture.componentRef.setInput('summary', { avgRating: 4.25, totalRatings: 4 });
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('b').textContent).toBe(average);
});

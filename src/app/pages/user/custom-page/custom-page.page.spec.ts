import { getDebugNode } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { of } from 'rxjs';
import type { ResolvedPage, ResolvedSection } from '#domain/page/resolved-section';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { openScreen } from '../../testing/open-screen.ts';
import CustomPagePage from './custom-page.page.ts';

it('loads when the connection is back, and keeps its content on a visit without one', async () => {
  const getSections = vi.fn<() => Promise<ResolvedPage | undefined>>().mockResolvedValue(undefined);
  const { page, settled } = await openScreen(CustomPagePage, {
    providers: [
      {
        provide: ActivatedRoute,
        useValue: { queryParamMap: of(convertToParamMap({ values: '["hills"]' })) },
      },
      { provide: WidgetsService, useValue: { getSections } },
    ],
  });
  const { isOffline } = TestBed.inject(Connectivity);
  isOffline.set(true);
  await settled();
  expect(page.textContent).toContain('CUSTOM_PAGE.no_sections');

  const section: ResolvedSection = {
    widgetType: 'text-block',
    widgetID: 'w1',
    sectionName: '',
    location: 'app',
    widget: { description: 'Picked up at 1,500 metres' },
  };
  getSections.mockResolvedValue({ pageName: 'From the hills', sections: [section] });
  isOffline.set(false);
  await vi.waitFor(() => expect(page.textContent).toContain('Picked up'));

  getSections.mockResolvedValue(undefined);
  isOffline.set(true);
  (getDebugNode(page)!.componentInstance as CustomPagePage).ionViewWillEnter();
  await settled();
  expect(page.textContent).toContain('Picked up');
});

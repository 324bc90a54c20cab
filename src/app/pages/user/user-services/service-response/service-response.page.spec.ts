/*
 * Drives the service request form through its screen, with the image picker and the service lookup
 * faked where a test needs them. Most of the tests concern what survives an event: picked images,
 * the id of a draft and a chosen date. The rest cover the order of the checks and what happens
 * when the lookup returns null.
 */
import { ApiError } from '#domain/cloud/api-error';
import { defaultSchedule, type Service } from '#domain/service/service';
import { weekdays } from '#domain/time/weekdays';
import { ServicesFeatureService } from '#app/services/services-feature/services-feature.service';
import { ImagePicker } from '#app/services/shared/image-picker';
import { openScreen } from '../../../testing/open-screen.ts';
import ServiceResponsePage from './service-response.page.ts';

const service = { id: 'repair', name: 'Repair', description: 'Taps', createdAt: new Date() };

/** Opens the page with an outdated copy of the service, as a banner link does. */
async function open(current: Partial<Service> | null) {
  // Read only when the action sheet is opened, so one screen can make several picks of different
  // sizes.
  let picked = 0;
  const imageActionSheet = (add: (images: string[]) => void) => add(Array<string>(picked).fill('data:,'));
  const screen = await openScreen(ServiceResponsePage, {
    state: { serviceData: service },
    providers: [
      { provide: ImagePicker, useValue: { imageActionSheet } },
      {
        provide: ServicesFeatureService,
        useValue: { getService: async () => current && { ...service, ...current } },
      },
    ],
  });
  async function pickImages(count: number): Promise<void> {
    picked = count;
    await screen.press('.form > ion-button');
  }
  return { ...screen, pickImages, submit: () => screen.press('ion-footer ion-button') };
}

it('checks the text, the images and the date of the current service, in this order', async () => {
  // Both flags are needed, since the page asks for a date only if the schedule is active as well
  // as mandatory.
  const schedule = { ...defaultSchedule, active: true, mandatory: true };
  const { find, type, pickImages, submit, published } = await open({ imageMandatory: true, schedule });
  const failedCheck = () => submit().then(() => find('app-field-error.shown').textContent);
  // Each step mends just the problem reported before it, so the next message proves which check
  // comes second and third.
  expect(await failedCheck()).toBe('provide_details_msg');
  await type('ion-textarea', 'It drips');
  expect(await failedCheck()).toBe('upload_images_msg');
  await pickImages(1);
  expect(await failedCheck()).toBe('select_service_date');
  expect(published).not.toHaveBeenCalled();
});

it('offers no form for a deleted service', async () => {
  expect((await open(null)).find('ion-footer')).toBeNull();
});

it('reloads the service after a failure, because the shop may have deleted it meanwhile', async () => {
  // The first answer serves the refresh on opening, and null serves the one after the failed
  // submission.
  const getService = vi.fn().mockResolvedValueOnce(service).mockResolvedValue(null);
  const { find, type, press, answer } = await openScreen(ServiceResponsePage, {
    state: { serviceData: service },
    providers: [{ provide: ServicesFeatureService, useValue: { getService } }],
  });
  answer('services-feature:submitResponse', () => Promise.reject(new ApiError('denied')));
  await type('ion-textarea', 'It drips');
  await press('ion-footer ion-button');
  expect(find('ion-footer')).toBeNull();
});

// A single pick of 11 is over the limit and is refused whole, so 0 remain. Two picks of 6 are each
// allowed, but together they make 12, which is cut to 10.
it.each([
  [[11], 0, 'select_max_image_msg'],
  [[6, 6], 10, 'max_image_upload_msg'],
])('after picks of %j images, keeps %i', async (picks, kept, message) => {
  const { page, pickImages, notified } = await open({});
  for (const count of picks) await pickImages(count);
  expect(page.querySelectorAll('app-image-attachments img')).toHaveLength(kept);
  expect(notified).toHaveBeenCalledExactlyOnceWith(message);
});

it('retries a failed request under the same id, unless it was edited', async () => {
  const { type, submit, answer, settled } = await open({});
  const ids: string[] = [];
  let fail!: (error: ApiError) => void;
  answer('services-feature:submitResponse', ({ id }) => {
    ids.push(id);
    // The promise stays open until the test calls fail, which leaves time for the second tap to
    // arrive while the first request is running.
    return new Promise((_, reject) => (fail = reject));
  });
  for (const text of ['It drips', 'It drips', 'It leaks']) {
    await type('ion-textarea', text);
    await submit();
    await submit(); // a double tap
    fail(new ApiError('unavailable'));
    await settled();
  }
  // Three ids for six taps show that each double tap sent one request. Typing the same text leaves
  // the draft unchanged and keeps its id, while the third text makes a new one.
  expect(ids.map(id => id === ids[0])).toEqual([true, true, false]);
});

// An equal schedule in a new object must not reset the choice. Changing maxDays makes the schedule
// differ, so the choice is dropped and the segment falls back to -1.
it.each([
  ['keeps', 'same', {}, 1],
  ['clears', 'changed', { maxDays: 3 }, -1],
])(
  '%s the chosen date when a late refresh returns the %s schedule',
  async (_verb, _schedule, change, selected) => {
    const schedule = { ...defaultSchedule, active: true, days: weekdays };
    // Holds back the lookup so that the date can be chosen before the refreshed service arrives.
    let answer!: (current: object) => void;
    const getService = () => new Promise(resolve => (answer = resolve));
    const { find, settled } = await openScreen(ServiceResponsePage, {
      state: { serviceData: { ...service, schedule } },
      providers: [{ provide: ServicesFeatureService, useValue: { getService } }],
    });
    const dates = () => find<HTMLIonSegmentElement>('ion-segment.days');
    dates().dispatchEvent(new CustomEvent('ionChange', { detail: { value: 1 } }));
    await settled();
    expect(dates().value).toBe(1);
    answer({ ...service, schedule: { ...schedule, ...change } });
    await settled();
    expect(dates().value).toBe(selected);
  },
);

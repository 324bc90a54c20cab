import { maxAnswerLength } from '#domain/page/form-answer';
import type { FormInput } from '#domain/page/widget';
import { WidgetFormComponent } from './widget-form.component.ts';
import { FormSubmissions } from '#app/services/widgets/form-submissions';
import { openScreen } from '#app/pages/testing/open-screen';

const inputs = [
  { name: 'Wish', type: 'textarea', required: true },
  { name: 'Email', type: 'email' },
  { name: 'Signature', type: 'drawing', required: true },
] as FormInput[];

async function open(status: string, embedded = false) {
  const submitForm = vi.fn<FormSubmissions['submitForm']>().mockResolvedValue(true);
  const checkFormAlreadySubmitted = vi.fn<() => Promise<string>>().mockResolvedValue(status);
  const screen = await openScreen(WidgetFormComponent, {
    stored: { uid: 'asha' },
    inputs: { widgetID: 'survey', widget: { formTitle: 'Survey', inputs }, embedded },
    providers: [{ provide: FormSubmissions, useValue: { submitForm, checkFormAlreadySubmitted } }],
  });
  return {
    ...screen,
    checkFormAlreadySubmitted,
    submitForm,
    submit: () => screen.press('.buttons > :last-child'),
  };
}

it.each([
  ['no_login', 'login_to_continue'],
  ['submitted', 'already_submitted'],
  ['error', 'some_issue_msg'],
])('leaves its page when the check says "%s"', async (status, message) => {
  const { notified, navigateRoot } = await open(status);
  expect(notified).toHaveBeenCalledExactlyOnceWith(message);
  expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('tabs');
});

it('shows a note instead of leaving when it is embedded', async () => {
  const { find, notified, navigateRoot } = await open('no_login', true);
  expect(find('p').textContent).toBe('login_to_continue');
  expect([...notified.mock.calls, ...navigateRoot.mock.calls]).toEqual([]);
});

it('shows that it checks again after an error', async () => {
  const { checkFormAlreadySubmitted, find, press } = await open('error', true);
  checkFormAlreadySubmitted.mockReturnValueOnce(new Promise(() => {}));
  await press('ion-button');
  expect(find('.body').children[0]?.tagName).toBe('ION-SPINNER');
});

it('keeps an answer that is too long, and says so', async () => {
  const { find, type, submit, submitForm } = await open('not_submitted');
  await type('ion-textarea', 'x'.repeat(maxAnswerLength({ type: 'textarea' }) + 1));
  await submit();
  expect(find('app-field-error.shown').textContent).toBe('ADMIN_KIT.max_length');
  expect(submitForm).not.toHaveBeenCalled();
});

it('marks invalid fields until it is reset, and keeps the answers after a failure', async () => {
  const { page, press, type, submit, submitForm, notified, navigateRoot } = await open('not_submitted');
  const invalidFields = () =>
    [...page.querySelectorAll('.invalid')].map(field => field.getAttribute('aria-label'));
  await type('ion-input', 'asha');
  expect(invalidFields()).toEqual([]);
  await submit();
  expect(invalidFields()).toEqual(['Wish', 'Email']);
  await press('.buttons > :first-child');
  expect(invalidFields()).toEqual([]);

  await type('ion-textarea', 'Tea');
  submitForm.mockResolvedValueOnce(false);
  await submit();
  expect(navigateRoot).not.toHaveBeenCalled();
  await submit();
  const answers = { Wish: 'Tea', Email: null };
  expect(submitForm.mock.calls.map(([{ formData }]) => formData)).toEqual([answers, answers]);
  const [failed, repeated] = submitForm.mock.calls.map(([{ id }]) => id);
  expect(repeated).toBe(failed); // the response may have been lost
  expect(notified.mock.calls.flat()).toEqual(['issue_in_submitting_form', 'submitted_msg']);
  expect(navigateRoot).toHaveBeenCalledWith('tabs');
});

it('says so if the user has submitted the form on another device meanwhile', async () => {
  const { checkFormAlreadySubmitted, find, notified, submit, submitForm, type } = await open(
    'not_submitted',
    true,
  );
  await type('ion-textarea', 'Tea');
  submitForm.mockResolvedValue(false);
  checkFormAlreadySubmitted.mockResolvedValue('submitted');
  await submit();
  expect(notified).toHaveBeenCalledExactlyOnceWith('already_submitted');
  expect(find('p').textContent).toBe('already_submitted');
});

it("clears an embedded form's answers when another user signs in", async () => {
  const { find, type, emit } = await open('not_submitted', true);
  await type('ion-textarea', 'A secret');
  localStorage.setItem('CapacitorStorage.uid', '"ravi"');
  await emit('auth:roleOnAuthState', 'user');
  expect(find<HTMLIonTextareaElement>('ion-textarea').value).toBe('');
});

import { DefaultMissingTranslationHandler } from '@ngx-translate/core';

/** For tests, which have no language files: labels show their key and parameters, such as "SHARED.qty_left_msg 2". */
export function showLabelParameters(): void {
  beforeEach(() => {
    vi.spyOn(DefaultMissingTranslationHandler.prototype, 'handle').mockImplementation(
      ({ key, interpolateParams = {} }) => [key, ...Object.values(interpolateParams)].join(' '),
    );
  });
  afterEach(() => void vi.mocked(DefaultMissingTranslationHandler.prototype.handle).mockRestore());
}

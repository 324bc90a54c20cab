import { inject, type Signal } from '@angular/core';
import { needsPincode } from '#domain/delivery/needs-pincode';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { serverValue } from '#app/platform/signals/server-value';

/**
 * Returns whether an address needs a pincode. Undefined until it is known, and true if that cannot be read. Call this where
 * a page is created.
 */
export function needsPincodeSignal(): Signal<boolean | undefined> {
  const isNeeded = serverValue<boolean>();
  const [documents, { environment }] = [inject(Documents), inject(ConfigService)];
  void inject(ErrorLog)
    .guard('needs-pincode-signal', () => needsPincode(documents, environment))
    .then(result => isNeeded.set(result ?? true));
  return isNeeded;
}

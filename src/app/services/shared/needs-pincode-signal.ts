import { inject, signal, type Signal } from '@angular/core';
import { needsPincode } from '#domain/delivery/needs-pincode';
import { Documents } from '#app/platform/cloud/documents';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';

/** Returns whether an address needs a pincode. True until it is known. Call this where a page is created. */
export function needsPincodeSignal(): Signal<boolean> {
  const isNeeded = signal(true);
  const [documents, { environment }] = [inject(Documents), inject(ConfigService)];
  void inject(ErrorLog).guard('needs-pincode-signal', async () =>
    isNeeded.set(await needsPincode(documents, environment)),
  );
  return isNeeded;
}

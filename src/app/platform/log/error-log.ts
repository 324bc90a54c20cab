import { Service } from '@angular/core';

@Service()
export class ErrorLog {
  /** `location` names the place that failed: "user-service:blockUser". */
  log(error: unknown, location: string): void {
    console.error(location, error);
  }
}

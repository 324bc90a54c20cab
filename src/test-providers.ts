import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';

export default [
  provideIonicAngular({ mode: 'md', useSetInputAPI: true }),
  provideRouter([]),
  provideTranslateService(),
];

import { provideHttpClient } from '@angular/common/http';
import {
  DEFAULT_CURRENCY_CODE,
  enableProdMode,
  ErrorHandler,
  inject,
  provideAppInitializer,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouteReuseStrategy } from '@angular/router';
import { provideTranslateParser, provideTranslateService } from '@ngx-translate/core';
import { provideTranslateHttpLoader } from '@ngx-translate/http-loader';
import { builtInEnvironment } from '#domain/config/environment';
import { ConfigService } from './app/platform/config/config.service.ts';
import './app/platform/icons.ts';
import {
  IonicRouteStrategy,
  isPlatform,
  mdTransitionAnimation,
  NavController,
  provideIonicAngular,
} from './app/platform/ionic.ts';
import { LabelParser } from './app/platform/labels/label-parser.ts';
import { KeyedNavController } from './app/platform/navigation/keyed-nav-controller.ts';
import { REMOTE_LOGGER } from './app/platform/log/error-log.ts';
import { LogglyService } from './app/platform/log/loggly.service.ts';
import { RootComponent } from './app/root/root.component.ts';
import { provideScreens } from './app/root/routes.ts';

if (builtInEnvironment.production) enableProdMode();

/**
 * Not before this file is done: a browser whose tools are open looks up where a request comes from, and would read the
 * whole app a second time.
 */
queueMicrotask(() => {
  bootstrapApplication(RootComponent, {
    providers: [
      provideIonicAngular({
        mode: 'md',
        useSetInputAPI: true,
        // Android brings a field above the keyboard by itself. Ionic's way hides what is typed in the first second.
        scrollAssist: isPlatform('ios'),
        // Ionic would load it with the second screen, which stays empty when there is no network at that moment.
        navAnimation: mdTransitionAnimation,
      }),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
      { provide: NavController, useClass: KeyedNavController },
      { provide: REMOTE_LOGGER, useExisting: LogglyService },
      provideScreens(),
      provideHttpClient(),
      provideTranslateService({
        loader: provideTranslateHttpLoader({ prefix: 'assets/i18n/', failOnError: true }),
        parser: provideTranslateParser(LabelParser),
        retry: 3,
      }),
      provideAppInitializer(() => inject(ConfigService).loadConfig()),
      { provide: DEFAULT_CURRENCY_CODE, useFactory: () => inject(ConfigService).environment.currencyCode },
      // As uncaught errors of the page they reach the logger too, not only the console.
      { provide: ErrorHandler, useValue: { handleError: (error: unknown) => reportError(error) } },
    ],
  }).catch((error: unknown) => console.error(error));
});

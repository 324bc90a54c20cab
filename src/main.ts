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
import { isDesktop } from './app/platform/device/desktop.ts';
import './app/platform/icons.ts';
import {
  IonicRouteStrategy,
  isPlatform,
  mdTransitionAnimation,
  NavController,
  provideIonic,
} from './app/platform/ionic.ts';
import { LabelParser } from './app/platform/labels/label-parser.ts';
import { KeyedNavController } from './app/platform/navigation/keyed-nav-controller.ts';
import { REMOTE_LOGGER } from './app/platform/log/error-log.ts';
import { LogglyService } from './app/platform/log/loggly.service.ts';
import { RootComponent } from './app/root/root.component.ts';
import { provideRoutes } from './app/root/routes/routes.ts';

if (builtInEnvironment.production) enableProdMode();

/**
 * Bootstrap after this module has finished evaluating. Otherwise, with DevTools open, the browser parses the whole
 * bundle a second time to resolve the initiator of the first request.
 */
queueMicrotask(() => {
  bootstrapApplication(RootComponent, {
    providers: [
      provideIonic({
        mode: 'md',
        useSetInputAPI: true,
        // Android scrolls an input above the keyboard natively. Ionic's assist hides what is typed in the first second.
        scrollAssist: isPlatform('ios'),
        // Bundled eagerly: Ionic would lazy-load it for the second page, which then stays blank when offline.
        navAnimation: mdTransitionAnimation,
        // Going back returns the focus to the control that had it. On a phone, a field would open the keyboard.
        focusManagerPriority: isDesktop() ? [] : undefined,
      }),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
      { provide: NavController, useClass: KeyedNavController },
      { provide: REMOTE_LOGGER, useExisting: LogglyService },
      provideRoutes(),
      provideHttpClient(),
      provideTranslateService({
        loader: provideTranslateHttpLoader({ prefix: 'assets/i18n/', failOnError: true }),
        parser: provideTranslateParser(LabelParser),
        retry: 3,
      }),
      provideAppInitializer(() => inject(ConfigService).loadConfig()),
      { provide: DEFAULT_CURRENCY_CODE, useFactory: () => inject(ConfigService).environment.currencyCode },
      // Report errors as uncaught, so that they reach the remote logger as well as the console.
      { provide: ErrorHandler, useValue: { handleError: (error: unknown) => reportError(error) } },
    ],
  }).catch((error: unknown) => reportError(error));
});

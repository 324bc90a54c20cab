import { Component, inject, signal } from '@angular/core';
import { IonButton, IonContent, IonFooter, IonToolbar, NavController } from '@ionic/angular';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import type { Listed } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { visitBus } from '../../../bus/screen-bus.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component.ts';
import { WaitingComponent } from '../../../components/waiting/waiting.component.ts';
import { ConfigService } from '../../../platform/config/config.service.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { entryState } from '../../../platform/navigation/entry-state.ts';
import { Store } from '../../../platform/store/store.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';

/** The languages that the shop offers. The choice stays on the phone. */
@Component({
  selector: 'app-select-language',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    PageHeaderComponent,
    TranslatePipe,
    WaitingComponent,
  ],
  templateUrl: './select-language.page.html',
  styleUrl: './select-language.page.css',
})
export default class SelectLanguagePage {
  private readonly labels = inject(LabelService);

  /** Here `isDefault` marks the tile that is chosen. */
  protected readonly languages = signal<Listed<Language>[]>([]);
  protected readonly showLoader = signal(true);
  protected readonly routeFromSidemenu =
    entryState<{ routeFromSidemenu: boolean }>()?.routeFromSidemenu === true;
  protected readonly headerText = this.labels.labels.SELECT_LANGUAGE.header_text;

  private readonly bus = visitBus('select-language-page');
  private readonly config = inject(ConfigService);
  private readonly navigation = inject(NavController);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);
  private readonly translate = inject(TranslateService);

  ionViewWillEnter(): void {
    this.bus.on('language:publishAddedLanguages', languages => this.publishAddedLanguages(languages));
    this.getAddedLanguages();
  }

  protected getAddedLanguages(): void {
    this.bus.publish('language:getAddedLanguages');
  }

  protected selectLang(index: number): void {
    this.languages.update(all => all.map((language, at) => ({ ...language, isDefault: at === index })));
  }

  protected async onClickSelect(): Promise<void> {
    if (!this.languages().length) return this.keepLanguage();
    await this.shared.presentLoading(2000, '');
    for (const { code, isDefault } of this.languages()) if (isDefault) await this.use(code);
  }

  private async publishAddedLanguages(languages: Listed<Language>[]): Promise<void> {
    const chosen = await this.store.get('appLang');
    const isChosen = ({ code, isDefault }: Language) => (chosen ? code === chosen : isDefault);
    this.languages.set(languages.map(language => ({ ...language, isDefault: isChosen(language) })));
    this.showLoader.set(false);
  }

  private async use(code: string): Promise<void> {
    this.translate.setFallbackLang(code);
    const isLoaded = firstValueFrom(this.translate.use(code)).catch(() => undefined);
    // Else the shop opens in the old language and turns round before people's eyes. The indicator ends by itself.
    await Promise.race([isLoaded, this.shared.loading?.onDidDismiss()]);
    void this.labels.intializeSubscriptions();
    void this.store.set('appLang', code);
    void this.shared.endLoading();
    void this.navigation.navigateRoot('tabs');
  }

  private keepLanguage(): void {
    const { DEFAULT_APP_LANG } = this.config.environment;
    if (DEFAULT_APP_LANG) void this.store.set('appLang', DEFAULT_APP_LANG);
    void this.navigation.navigateRoot('tabs');
  }
}

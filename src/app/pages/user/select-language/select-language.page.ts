import { Component, inject, signal, viewChild } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import type { WithId } from '#domain/cloud/values';
import type { Language } from '#domain/language/language';
import { activePageBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonToolbar, NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '#app/services/dialogs/dialogs';

/** Lists the offered languages. The choice is saved on the device, and with the signed-in user. */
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
    LoadingStateComponent,
  ],
  templateUrl: './select-language.page.html',
  styleUrl: './select-language.page.css',
})
export default class SelectLanguagePage {
  private readonly labels = inject(LabelService);

  /** In this list, `isDefault` marks the selected tile. */
  protected readonly languages = signal<WithId<Language>[]>([]);
  protected readonly showLoader = signal(true);
  protected readonly loading = viewChild(LoadingStateComponent);
  protected readonly routeFromSidemenu = navigationState<'select-language'>()?.routeFromSidemenu === true;
  protected readonly headerText = this.labels.labels.SELECT_LANGUAGE.header_text;

  private readonly bus = activePageBus('select-language-page');
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly navigation = inject(NavController);
  private readonly store = inject(LocalStore);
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
    if (this.showLoader()) return void this.navigation.navigateRoot('tabs'); // the languages could not be read
    if (!this.languages().length) return this.useDefaultLanguage();
    await this.dialogs.presentLoading(2000, '');
    for (const { code, isDefault } of this.languages()) if (isDefault) await this.applyLanguage(code);
  }

  private async publishAddedLanguages(languages: WithId<Language>[]): Promise<void> {
    const chosen = await this.store.get('appLang');
    const isChosen = ({ code, isDefault }: Language) => (chosen ? code === chosen : isDefault);
    this.languages.set(languages.map(language => ({ ...language, isDefault: isChosen(language) })));
    this.showLoader.set(false);
  }

  private async applyLanguage(code: string): Promise<void> {
    this.translate.setFallbackLang(code);
    const hasFailed = firstValueFrom(this.translate.use(code)).then(
      () => false,
      () => true,
    );
    // Wait, or the home page would visibly switch language and direction. The loading indicator times out.
    if ((await Promise.race([hasFailed, this.dialogs.loading?.onDidDismiss() ?? hasFailed])) === true)
      return this.dialogs.presentFailure();
    void this.labels.intializeSubscriptions();
    void this.store.set('appLang', code);
    this.bus.publish('user:saveLanguage', code);
    void this.dialogs.dismissLoading();
    void this.navigation.navigateRoot('tabs');
  }

  private useDefaultLanguage(): void {
    const { DEFAULT_APP_LANG } = this.config.environment;
    if (DEFAULT_APP_LANG) void this.store.set('appLang', DEFAULT_APP_LANG);
    void this.navigation.navigateRoot('tabs');
  }
}

import { Component, input } from '@angular/core';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import type { Conversation } from './conversation.ts';
import { MessageComposerComponent } from './message-composer.component.ts';
import { MessageListComponent } from './message-list.component.ts';

/** The messages and the input bar of a `Conversation`. Place it after the page's header. */
@Component({
  selector: 'app-conversation',
  imports: [LoadingStateComponent, MessageComposerComponent, MessageListComponent],
  template: `
    @let state = conversation();
    <app-message-list
      [messages]="state.messages()"
      [thread]="state.thread"
      [side]="state.side"
      [older]="state.older()"
      (loadOlder)="state.loadOlder()"
    >
      @if (!state.messages()) {
        <app-loading-state for="chat:getMsgs" (retry)="state.open()" />
      }
    </app-message-list>
    <app-message-composer
      canAttach
      [enterSends]="state.side === 'user'"
      (sendText)="state.sendText($event)"
      (sendImages)="state.sendImages($event)"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ConversationComponent {
  readonly conversation = input.required<Conversation>();
}

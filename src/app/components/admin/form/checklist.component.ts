import { Component, model } from '@angular/core';

interface ChecklistItem {
  name: string;
  active: boolean;
}

interface ChecklistGroup extends ChecklistItem {
  sublist: readonly ChecklistItem[];
}

/** A two-level list of checkboxes. The items of a group show while it is checked, and keep their state when hidden. */
@Component({
  selector: 'app-checklist',
  template: `
    @for (group of groups(); track $index; let groupIndex = $index) {
      <div role="group" [attr.aria-label]="group.name">
        <label class="group">
          <bdi>{{ group.name }}</bdi>
          <input type="checkbox" [checked]="group.active" (change)="toggleGroup(groupIndex)" />
        </label>
        @if (group.active) {
          @for (item of group.sublist; track $index) {
            <label class="item">
              <bdi>{{ item.name }}</bdi>
              <input type="checkbox" [checked]="item.active" (change)="toggleItem(groupIndex, $index)" />
            </label>
          }
        }
      </div>
    }
  `,
  host: { class: 'card' },
  styles: `
    :host {
      display: block;
      overflow: hidden;
    }
    div:not(:last-child) {
      border-block-end: 1px solid var(--color-divider);
    }
    label {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-m);
      min-block-size: var(--touch-target);
      padding: var(--space-xs) var(--page-margin);
      overflow-wrap: anywhere;
      text-transform: capitalize;
      cursor: pointer;
    }
    .group {
      min-block-size: 52px;
      font-weight: 600;
    }
    .group:has(:checked) {
      color: var(--brand-strong);
    }
    .item {
      padding-inline-start: calc(2 * var(--page-margin));
    }
    input {
      flex: none;
      inline-size: 20px;
      block-size: 20px;
      margin: 0;
      accent-color: var(--brand-strong);
    }
  `,
})
export class ChecklistComponent<Group extends ChecklistGroup> {
  readonly groups = model.required<readonly Group[]>();

  protected toggleGroup(index: number): void {
    this.groups.update(groups => toggle(groups, index));
  }

  protected toggleItem(groupIndex: number, index: number): void {
    const group = this.groups()[groupIndex];
    this.groups.update(groups =>
      groups.with(groupIndex, { ...group, sublist: toggle(group.sublist, index) }),
    );
  }
}

const toggle = <Item extends ChecklistItem>(items: readonly Item[], index: number): Item[] =>
  items.with(index, { ...items[index], active: !items[index].active });

import { Pipe, type PipeTransform } from '@angular/core';

/** The items that hold the text anywhere in them: `chats() | listFilter: search()`. */
@Pipe({ name: 'listFilter' })
export class ListFilterPipe implements PipeTransform {
  transform<List extends readonly unknown[] | null | undefined>(
    list: List,
    searchText: string | null | undefined,
  ): List {
    if (!list?.length || !searchText) return list;
    const text = searchText.toLowerCase();
    return list.filter(item => holds(item, text)) as unknown as List;
  }
}

function holds(value: unknown, text: string): boolean {
  if (value === null || value === undefined) return false;
  // The whole text of a date names the time zone, and "gm" would find everybody.
  if (value instanceof Date) return value.toISOString().slice(0, 10).includes(text);
  if (typeof value === 'object') return Object.values(value).some(inner => holds(inner, text));
  return String(value).toLowerCase().includes(text);
}

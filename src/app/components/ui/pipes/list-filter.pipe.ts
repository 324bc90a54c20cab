import { Pipe, type PipeTransform } from '@angular/core';

const IMAGE_ADDRESS = /^(?:https?:\/\/|\/|assets\/)\S+\.(?:webp|jpe?g|png)$|^data:image/;

/** Keeps the items that contain the search text in any field, at any depth: `chats() | listFilter: search()`. */
@Pipe({ name: 'listFilter' })
export class ListFilterPipe implements PipeTransform {
  transform<List extends readonly unknown[] | null | undefined>(
    list: List,
    searchText: string | null | undefined,
  ): List {
    if (!list?.length || !searchText) return list;
    const text = searchText.toLowerCase();
    return list.filter(item => containsText(item, text)) as unknown as List;
  }
}

function containsText(value: unknown, text: string): boolean {
  if (value === null || value === undefined) return false;
  // A stringified date includes "GMT", so searching for "gm" would match every item.
  if (value instanceof Date) return value.toISOString().slice(0, 10).includes(text);
  if (typeof value === 'object') return Object.values(value).some(inner => containsText(inner, text));
  // Nobody sees the address of an image, and a search for "web" would match every item with a WebP image.
  if (typeof value === 'string' && IMAGE_ADDRESS.test(value)) return false;
  const isPrimitive = typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean';
  return isPrimitive && String(value).toLowerCase().includes(text);
}

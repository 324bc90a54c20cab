import { Pipe, type PipeTransform } from '@angular/core';
import type { UserEntry } from '#app/services/user/user-lists.topics';

/** Keeps the users whose name or phone number contains the text, ignoring case. */
@Pipe({ name: 'userSearch' })
export class UserSearchPipe implements PipeTransform {
  transform(users: readonly UserEntry[], text: string): readonly UserEntry[] {
    if (!text) return users;
    const needle = text.toLocaleLowerCase();
    return users.filter(({ data: { name, phoneNo } }) =>
      [name, phoneNo].some(value => value?.toLocaleLowerCase().includes(needle)),
    );
  }
}

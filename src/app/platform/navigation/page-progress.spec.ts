import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { afterEach, expect, it, vi } from 'vitest';
import { PageProgress } from './page-progress.ts';

@Component({ template: '' })
class EmptyPage {}

afterEach(() => vi.useRealTimers());

it('shows a bar while the files of a page or modal take long, but not at the start', async () => {
  vi.useFakeTimers();
  let finish: ((page: typeof EmptyPage) => void)[] = [];
  const loadComponent = () => new Promise<typeof EmptyPage>(resolve => finish.push(resolve));
  TestBed.configureTestingModule({
    providers: [provideRouter(['first', 'second', 'third'].map(path => ({ path, loadComponent })))],
  });
  const progress = TestBed.inject(PageProgress);
  const bar = document.querySelector<HTMLElement>('.page-progress:last-of-type')!;

  const visibility: boolean[] = [];
  for (const path of ['first', 'second']) {
    const navigation = TestBed.inject(Router).navigateByUrl(path);
    await vi.advanceTimersByTimeAsync(149);
    visibility.push(!bar.hidden);
    await vi.advanceTimersByTimeAsync(1);
    visibility.push(!bar.hidden);
    finish.forEach(resolve => resolve(EmptyPage));
    finish = [];
    await navigation;
    visibility.push(!bar.hidden);
  }
  expect(visibility).toEqual([false, false, false, false, true, false]);

  const modal = progress.showDuring(new Promise(resolve => setTimeout(resolve, 200)));
  await vi.advanceTimersByTimeAsync(150);
  expect(bar.hidden).toBe(false);
  await vi.advanceTimersByTimeAsync(50);
  await modal;
  expect(bar.hidden).toBe(true);
});

it('shows no bar after a navigation to the page that is already open', async () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: EmptyPage }])] });
  TestBed.inject(PageProgress);
  const bar = document.querySelector<HTMLElement>('.page-progress:last-of-type')!;
  for (let visit = 0; visit < 2; visit++) {
    const navigation = TestBed.inject(Router).navigateByUrl('page');
    await vi.advanceTimersByTimeAsync(1000);
    await navigation;
  }
  expect(bar.hidden).toBe(true);
});

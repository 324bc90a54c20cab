import type { InputSignal, ModelSignal, Type } from '@angular/core';
import type { adminPages } from '#app/root/routes/admin.routes';
import type { deliveryPages } from '#app/root/routes/delivery.routes';
import type { shopperPages } from '#app/root/routes/shopper.routes';
import type { vendorPages } from '#app/root/routes/vendor.routes';

type Routes = typeof adminPages & typeof deliveryPages & typeof shopperPages & typeof vendorPages;

/** The path of a page outside the tab bar. */
export type PagePath = keyof Routes;

type PageLoader<Route> = Route extends { loadComponent: infer Load } ? Load : Route;
type Page<Path extends PagePath> =
  PageLoader<Routes[Path]> extends () => Promise<{ default: Type<infer Component> }> ? Component : never;

declare const optional: unique symbol;

/** The type of an input that callers may leave out: `readonly balance: OptionalInput<number> = input(0)`. */
export type OptionalInput<Value> = InputSignal<Value> & { readonly [optional]?: true };

type ValueOf<Property> = Property extends InputSignal<infer Value> | ModelSignal<infer Value> ? Value : never;
/** A model is optional too, because the page changes it itself. It differs from an input by its `set`. */
type IsOptional<Property> = [Extract<keyof Property, typeof optional | 'set'>] extends [never] ? false : true;

type Inputs<Component, Optional> = {
  -readonly [
    Name in keyof Component as [ValueOf<Component[Name]>] extends [never]
      ? never
      : IsOptional<Component[Name]> extends Optional
        ? Name
        : never
  ]: ValueOf<Component[Name]>;
};

/** The inputs of the page at `Path`, as its component declares them. */
export type PageInputs<Path extends PagePath> = Inputs<Page<Path>, false> & Partial<Inputs<Page<Path>, true>>;

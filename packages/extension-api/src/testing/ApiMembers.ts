import type * as api from '@velkor-desktop/api';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';

type Api = typeof api;

/** The members that hold functions and events; the others are classes and constants. */
export type Namespaces = {
  [Name in keyof Api as Name extends Uncapitalize<Name>
    ? Api[Name] extends object
      ? Name
      : never
    : never]: Api[Name];
};

type EventName = `on${string}`;
type Members<Name extends keyof Namespaces> = Extract<keyof Namespaces[Name], string>;

/** What the fake does itself of what a namespace offers. */
export type Behaviour<Name extends keyof Namespaces> = Partial<
  Omit<Namespaces[Name], Extract<Members<Name>, EventName>>
>;

/** The name of a function, such as `window.showErrorMessage`. */
export type ApiFunction = {
  [Name in keyof Namespaces]: `${Name}.${Exclude<Members<Name>, EventName>}`;
}[keyof Namespaces];

/** The name of an event, such as `registry.onDidRegisterRegistry`. */
export type ApiEvent = {
  [Name in keyof Namespaces]: `${Name}.${Extract<Members<Name>, EventName>}`;
}[keyof Namespaces];

export type ApiEventData<Name extends ApiEvent> = Name extends `${infer Namespace extends
  keyof Namespaces}.${infer Member}`
  ? Member extends keyof Namespaces[Namespace]
    ? Namespaces[Namespace][Member] extends Event<infer Data>
      ? Data
      : never
    : never
  : never;

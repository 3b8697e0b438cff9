type Intersection<Union> = (Union extends unknown ? (part: Union) => void : never) extends (
  part: infer Whole,
) => void
  ? Whole
  : never;

/** One signature per event name, so that an object with overloaded `on` methods fits. */
type Subscribe<Events extends Record<string, unknown[]>> = Intersection<
  {
    [Name in keyof Events]: (event: Name, listener: (...args: Events[Name]) => void) => unknown;
  }[keyof Events]
>;

/** What an object tells others of: the events by name, each with the arguments of its listeners. */
export interface Notices<Events extends Record<string, unknown[]>> {
  readonly on: Subscribe<Events>;
  readonly once: Subscribe<Events>;
  readonly removeListener: Subscribe<Events>;
}

/** The first argument of a listener that may keep what is announced from happening. */
export interface Cancellable {
  preventDefault(): void;
}

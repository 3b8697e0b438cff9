/** Something was to be done to an object that is there no longer. */
export class ReplacedError extends Error {
  constructor(kind: string, name: string) {
    super(
      `The ${kind} "${name}" that was shown here is gone. Nothing was done to the one that has its name now.`,
    );
  }
}

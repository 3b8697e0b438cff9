/** Tells that a feature, which is the event's type, is there now (true) or no longer (false). */
export class FeatureChangeEvent extends CustomEvent<boolean> {
  constructor(feature: string, isRegistered: boolean) {
    super(feature, { detail: isRegistered });
  }
}

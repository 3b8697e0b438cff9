interface TextLink {
  /** The text to click. */
  link: string;
  url: string;
}

/** What the user is told when asked for consent. */
export interface TelemetryMessages {
  acceptMessage: string;
  info?: TextLink;
  privacy?: TextLink;
}

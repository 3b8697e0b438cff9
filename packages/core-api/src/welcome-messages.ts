/**
 * Two required texts, one for getting started, one for welcoming.
 */
export interface WelcomeMessages {
  getStartedMessage: string;
  welcomeMessage: string;
}

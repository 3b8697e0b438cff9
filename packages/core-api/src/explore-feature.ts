/** A card that points new users to a feature. */
export interface ExploreFeature {
  id: string;
  title: string;
  description: string;
  buttonIcon: string;
  buttonTitle: string;
  /** The route of the page that the button opens. */
  buttonLink: string;
  tutorialLink: string;
  /** The address of a documentation page. */
  learnMore: string;
  /** A when-clause. */
  when: string;
  /** False once the user has closed the card. */
  show: boolean;
  /** A data URL. */
  img?: string;
}

export interface LearningGuideConfig {
  id: string;
  url: string;
  title: string;
  description: string;
  categories: readonly string[];
  /** A PNG picture in Base64. */
  icon: string;
}

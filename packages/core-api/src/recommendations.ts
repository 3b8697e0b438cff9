/**
 * Gives the section and property names of the recommendation settings as literal types.
 */
export const RecommendationsSettings = {
  SectionName: 'extensions',
  IgnoreRecommendations: 'ignoreRecommendations',
  IgnoreBannerRecommendations: 'ignoreBannerRecommendations',
} as const;

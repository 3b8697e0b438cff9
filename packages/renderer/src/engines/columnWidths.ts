/** The columns that most lists begin and end with. In a narrow table they leave more room for the names. */
export const STATUS_WIDTH = 'min(70px, max(12%, 3.9rem))';
export const ACTIONS_WIDTH = 'min(150px, max(24%, 6rem))';

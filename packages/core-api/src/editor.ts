/**
 * Names the editor's settings section and its font size key, as literal types.
 */
export const EditorSettings = {
  SectionName: 'editor',
  FontSize: 'integrated.fontSize',
} as const;

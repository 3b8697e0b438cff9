/** A documentation or tutorial page that the command palette finds. */
export interface DocumentationInfo {
  id: string;
  name: string;
  description: string;
  url: string;
  category: string;
}

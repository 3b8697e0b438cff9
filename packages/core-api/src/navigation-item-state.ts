/** An entry of the navigation bar, as the page shows it. */
export interface NavigationItemState {
  name: string;
  visible: boolean;
  /** The entry's place in the bar. */
  index: number;
}

/** The colours and the text of the kit's primary button, for markup that can't use the kit. */
export const PRIMARY_LOOK =
  'bg-(--kx-button-primary-bg) hover:bg-(--kx-button-primary-hover-bg) text-(--kx-button-text) text-[13px] whitespace-nowrap no-underline';

import { colorPalette } from '@velkor-desktop/core-api/colorPalette';

const { accent1, amber, charcoal, gray, green, purple, red, sky, white } = colorPalette;

const SHADES = [100, 200, 300, 400, 500, 600, 700, 800] as const;
type Shades = Record<(typeof SHADES)[number], string>;

const grey: Shades = {
  100: gray[200],
  200: gray[300],
  300: gray[450],
  400: gray[800],
  500: charcoal[50],
  600: charcoal[200],
  700: charcoal[450],
  800: charcoal[800],
};

/** Options for the themes of Material UI, which Docker's theme package takes from the page's global scope. */
export const muiThemes = { light: createTheme('light'), dark: createTheme('dark') };

function createTheme(mode: 'light' | 'dark') {
  const isDark = mode === 'dark';
  const main = (family: Shades) => ({ main: family[isDark ? 400 : 600] });
  /** Pages take the first shades for surfaces and the last ones for what stands out from them. */
  const shadesOf = (family: Shades) => {
    const colors = SHADES.map(shade => family[shade]);
    if (isDark) colors.reverse();
    return Object.fromEntries(SHADES.map((shade, index) => [shade, colors[index]]));
  };
  return {
    palette: {
      mode,
      primary: main(accent1),
      // Red, as these pages know it.
      secondary: main(red),
      error: main(red),
      warning: main(amber),
      info: main(sky),
      success: main(green),
      text: isDark
        ? { primary: white, secondary: gray[600] }
        : { primary: charcoal[900], secondary: charcoal[200] },
      background: isDark
        ? { default: charcoal[700], paper: charcoal[800] }
        : { default: gray[100], paper: gray[25] },
      docker: {
        amber: shadesOf(amber),
        blue: shadesOf(sky),
        green: shadesOf(green),
        grey: shadesOf(grey),
        red: shadesOf(red),
        violet: shadesOf(purple),
      },
    },
    // Pages are laid out for these sizes. Material UI's own headings are up to three times as large.
    typography: {
      fontFamily:
        '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, "Helvetica Neue", "Noto Sans", Arial, sans-serif',
      fontSize: 12,
      h1: { fontSize: 36 },
      h2: { fontSize: 24 },
      h3: { fontSize: 18 },
      subtitle1: { fontSize: 16 },
      subtitle2: { fontSize: 22 },
      body1: { fontSize: 14 },
      button: { textTransform: 'none' },
    },
    components: {
      // Pages have no margin of their own.
      MuiCssBaseline: { styleOverrides: { html: { colorScheme: mode }, body: { padding: '16px 20px' } } },
    },
  };
}

/** Adds without the error of binary fractions: the sum has as many decimals as the more precise of the two. */
export function precision(value: number, delta: number): number {
  const decimals = Math.max(countDecimals(value), countDecimals(delta));
  return Number((value + delta).toFixed(Math.min(decimals, 100)));
}

function countDecimals(value: number): number {
  const [mantissa = '', exponent = '0'] = String(value).split('e');
  const fraction = mantissa.split('.')[1] ?? '';
  return Math.max(fraction.length - Number(exponent), 0);
}

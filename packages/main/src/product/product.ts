import type { ProductConfiguration } from './ProductConfiguration.ts';
import productJson from './product.json' with { type: 'json' };

/** The product that this build is. */
export const product: ProductConfiguration = productJson;

/*
 * Adds the address and backend columns to those that kubernetesColumns gives its lists.
 */
import { Column } from '@velkor-desktop/ui';
import { byText } from '../../text/byText.ts';
import { kubernetesColumns } from '../lists/kubernetesColumns.ts';
import HostPathLinksCell from './HostPathLinksCell.svelte';
import IngressRouteBackendsCell from './IngressRouteBackendsCell.svelte';
import type { IngressRouteUI } from './IngressRouteUtils.ts';

/**
 * Both columns sort by the first entry of a row alone, so further addresses or backends don't
 * change its place; a row without any sorts as empty text.
 */
export const ingressRouteColumns = kubernetesColumns<IngressRouteUI>([
  new Column<IngressRouteUI>('Host/Path', {
    width: 'minmax(8.5rem, 3fr)',
    givesWay: 2,
    renderer: HostPathLinksCell,
    comparator: byText(({ hostPaths: [first] }) => first?.label ?? ''),
  }),
  new Column<IngressRouteUI>('Backend', {
    width: 'minmax(6rem, 1.5fr)',
    givesWay: 3,
    renderer: IngressRouteBackendsCell,
    comparator: byText(({ backends: [first = ''] }) => first),
  }),
]);

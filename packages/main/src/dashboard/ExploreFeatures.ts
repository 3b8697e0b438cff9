/*
 * Builds the dashboard's feature cards and remembers which of them the user has closed.
 * `downloadFeaturesList` first has `updateShowRequirements` gather counts and flags from engines,
 * extensions, providers and settings and publish them as context values, then completes the static
 * cards with links, pictures and a `show` flag. A card thus depends on two separate things: its
 * when-clause, which reads those context values, and `show`, which is false once its id is in the
 * hidden list. That list lives in the configuration, so no copy of it is kept here.
 */
import { DockerCompatibilitySettings } from '@velkor-desktop/core-api';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { ExploreFeature } from '@velkor-desktop/core-api/explore-feature';
import { inject, injectable, optional } from 'inversify';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import type { InstalledExtensions } from '../extensions/catalog/InstalledExtensions.ts';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { readTextList } from '../extensions/readTextList.ts';
import { KubernetesHealths } from '../kubernetes/KubernetesHealths.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { exploreFeatureCards } from './exploreFeatureCards.ts';
import { getExploreFeatureImage } from './getExploreFeatureImage.ts';

const HIDDEN_FEATURES = 'exploreFeatures.hiddenFeatures';

/** Points new users to features that they haven't used yet. The page shows each card whose when-clause holds. */
@injectable()
export class ExploreFeatures {
  constructor(
    @inject(ContainerProviderRegistry)
    private readonly engines: {
      containerListings: { listContainers(): Promise<readonly unknown[]> };
    },
    @inject(ExtensionLoader) private readonly extensionLoader: InstalledExtensions,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ProviderRegistry) private readonly providerRegistry: Pick<ProviderRegistry, 'getProviderInfos'>,
    @inject(KubernetesHealths) @optional() private readonly kubernetes: KubernetesHealths | undefined,
    @inject(ContextRegistry) private readonly context: Pick<ContextRegistry, 'setValue'>,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'website'>,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'exploreFeatures',
        title: 'Show explore features content',
        type: 'object',
        properties: {
          'exploreFeatures.expanded': {
            description: 'Whether the features to explore are expanded',
            type: 'boolean',
            default: true,
            hidden: true,
          },
          [HIDDEN_FEATURES]: {
            description: 'The features whose cards were closed',
            type: 'array',
            hidden: true,
          },
        },
      },
    ]);
  }

  /**
   * Awaits the context values before it answers, so that the when-clauses can be judged on fresh
   * numbers. If listing the containers or extensions fails, this call fails too and no cards are
   * answered.
   */
  async downloadFeaturesList(): Promise<ExploreFeature[]> {
    await this.updateShowRequirements();
    const hidden = this.#hiddenFeatures;
    // The card is spread first so that the full `learnMore` replaces its bare path:
    // `/docs/kubernetes` is appended to the website as it stands, with no slash added.
    return exploreFeatureCards.map(card => ({
      ...card,
      learnMore: `${this.product.website}${card.learnMore}`,
      tutorialLink: '',
      show: !hidden.includes(card.id),
      img: getExploreFeatureImage(card.id),
    }));
  }

  /** For good. */
  async closeFeatureCard(id: string): Promise<void> {
    const hidden = this.#hiddenFeatures;
    // Closing a card that is already hidden writes nothing, so its id isn't added again.
    if (hidden.includes(id)) return;
    await this.configurationRegistry.updateConfigurationValue(HIDDEN_FEATURES, [...hidden, id]);
  }

  /** Publishes what the cards' when-clauses ask for. */
  async updateShowRequirements(): Promise<void> {
    // Both lists are awaited together, and nothing is published unless both arrive.
    const [containers, extensions] = await Promise.all([
      this.engines.containerListings.listContainers(),
      this.extensionLoader.listExtensions(),
    ]);
    const providers = this.providerRegistry.getProviderInfos();
    const engines = providers.flatMap(({ containerConnections }) => containerConnections);
    const { SectionName, Enabled } = DockerCompatibilitySettings;
    // The keys must match the names in the when-clauses of `exploreFeatureCards`. With no
    // containers and two connections of which one is started, the first two values are 0 and 1, so
    // the card for starting a container qualifies. Without `kubernetes` the chain ends early and
    // `reachableContexts` becomes false rather than undefined.
    const values = {
      containerListLength: containers.length,
      runningContainerConnections: engines.filter(({ status }) => status === 'started').length,
      kubernetesConnections: providers.some(({ kubernetesConnections }) => kubernetesConnections.length > 0),
      reachableContexts: this.kubernetes?.getContextsHealths().some(({ reachable }) => reachable) ?? false,
      installedExtensionsNumber: extensions.filter(({ removable }) => removable).length,
      isDockerCompatibilityEnabled:
        this.configurationRegistry.getConfiguration(SectionName).get(Enabled) === true,
    };
    for (const [key, value] of Object.entries(values)) this.context.setValue(key, value);
  }

  get #hiddenFeatures(): string[] {
    return readTextList(this.configurationRegistry.getConfiguration(), HIDDEN_FEATURES);
  }
}

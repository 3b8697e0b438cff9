/*
 * Gathers the areas into one record and derives from it the types of what the page can call.
 * `PageFunctions` takes the functions of each area and joins them into one flat type;
 * `BridgedFunctions` does the same with just the operations of kind `bridged`. The record's keys
 * play no part in the function names, which come from the operations, so two areas must not
 * declare the same one. `satisfies` checks that each entry is an `Area` but keeps its exact type:
 * annotated as `Record<string, Area>`, the record would lose the names and arguments from which
 * these types are built.
 */
import { application } from './application.ts';
import type { Area, BridgedFunctionsOf, PageFunctionsOf } from './area.ts';
import { authentication } from './authentication.ts';
import { cancellation } from './cancellation.ts';
import { cliTools } from './cliTools.ts';
import { colors } from './colors.ts';
import { commands } from './commands.ts';
import { configuration } from './configuration.ts';
import { containerfile } from './containerfile.ts';
import { containers } from './containers.ts';
import { context } from './context.ts';
import { contributions } from './contributions.ts';
import { customPick } from './customPick.ts';
import { dockerCompatibility } from './dockerCompatibility.ts';
import { dockerDesktopExtensions } from './dockerDesktopExtensions.ts';
import { documentation } from './documentation.ts';
import { engineSecrets } from './engineSecrets.ts';
import { experimentalConfiguration } from './experimentalConfiguration.ts';
import { exploreFeatures } from './exploreFeatures.ts';
import { extensionCatalog } from './extensionCatalog.ts';
import { extensionDevelopmentFolders } from './extensionDevelopmentFolders.ts';
import { extensionInstaller } from './extensionInstaller.ts';
import { extensions } from './extensions.ts';
import { extensionUpdates } from './extensionUpdates.ts';
import { featuredExtensions } from './featuredExtensions.ts';
import { features } from './features.ts';
import { feedback } from './feedback.ts';
import { fileDialogs } from './fileDialogs.ts';
import { hash } from './hash.ts';
import { helpMenu } from './helpMenu.ts';
import { icons } from './icons.ts';
import { imageCheckers } from './imageCheckers.ts';
import { imageFiles } from './imageFiles.ts';
import { imageRegistry } from './imageRegistry.ts';
import { images } from './images.ts';
import { inputQuickPick } from './inputQuickPick.ts';
import { kubernetes } from './kubernetes.ts';
import { kubernetesGenerators } from './kubernetesGenerators.ts';
import { listOrganizer } from './listOrganizer.ts';
import { manifests } from './manifests.ts';
import { menus } from './menus.ts';
import { messageBox } from './messageBox.ts';
import { navigation } from './navigation.ts';
import { navigationBar } from './navigationBar.ts';
import { networks } from './networks.ts';
import { notifications } from './notifications.ts';
import { onboarding } from './onboarding.ts';
import { pods } from './pods.ts';
import { providerConnections } from './providerConnections.ts';
import { providers } from './providers.ts';
import { proxy } from './proxy.ts';
import { recommendations } from './recommendations.ts';
import { statusBar } from './statusBar.ts';
import { statusBarPins } from './statusBarPins.ts';
import { system } from './system.ts';
import { systemOverview } from './systemOverview.ts';
import { tasks } from './tasks.ts';
import { telemetry } from './telemetry.ts';
import { troubleshooting } from './troubleshooting.ts';
import { views } from './views.ts';
import { volumes } from './volumes.ts';
import { webviews } from './webviews.ts';
import { welcome } from './welcome.ts';
import { window } from './window.ts';
import { windowStorage } from './windowStorage.ts';

/** Everything that the page can ask of the main process. */
export const areas = {
  application,
  authentication,
  cancellation,
  cliTools,
  colors,
  commands,
  configuration,
  containerfile,
  containers,
  context,
  contributions,
  customPick,
  dockerCompatibility,
  dockerDesktopExtensions,
  documentation,
  engineSecrets,
  experimentalConfiguration,
  exploreFeatures,
  extensionCatalog,
  extensionDevelopmentFolders,
  extensionInstaller,
  extensionUpdates,
  extensions,
  featuredExtensions,
  features,
  feedback,
  fileDialogs,
  hash,
  helpMenu,
  icons,
  imageCheckers,
  imageFiles,
  imageRegistry,
  images,
  inputQuickPick,
  kubernetesGenerators,
  kubernetes,
  listOrganizer,
  manifests,
  menus,
  messageBox,
  navigationBar,
  navigation,
  networks,
  notifications,
  onboarding,
  pods,
  providerConnections,
  providers,
  proxy,
  recommendations,
  statusBarPins,
  statusBar,
  systemOverview,
  system,
  tasks,
  telemetry,
  troubleshooting,
  views,
  volumes,
  webviews,
  welcome,
  window,
  windowStorage,
} satisfies Record<string, Area>;

/**
 * Turns a union into the intersection of its members. The inner conditional distributes over
 * `Union` and makes a function type of each member; one parameter type inferred for all these
 * functions must suit each of them, which gives the intersection. For `{ a: 1 } | { b: 2 }` the
 * result is `{ a: 1 } & { b: 2 }`. It is needed because indexing `areas` by its keys yields a
 * union, on which only functions common to all areas could be called. A function name declared by
 * two areas would become an overload here, not a compile error; the test of repeated names catches
 * that.
 */
type Intersection<Union> = (Union extends unknown ? (member: Union) => void : never) extends (
  all: infer All,
) => void
  ? All
  : never;

/** The functions that the bridge puts into the page's global scope. */
export type PageFunctions = Intersection<PageFunctionsOf<(typeof areas)[keyof typeof areas]>>;

/** Those that the bridge answers in its own way. */
export type BridgedFunctions = Intersection<BridgedFunctionsOf<(typeof areas)[keyof typeof areas]>>;

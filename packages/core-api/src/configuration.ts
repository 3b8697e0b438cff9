import { z } from 'zod';
import {
  CONFIGURATION_SCOPES,
  type Configuration,
  type ConfigurationChangeEvent,
  type ConfigurationScope,
} from './configuration-values.ts';
import type { Disposable } from './events/Disposable.ts';
import type { Event } from './events/EventEmitter.ts';

export * from './configuration-scope.ts';
export * from './configuration-values.ts';

const ConfigurationScopeNameSchema = z.enum(CONFIGURATION_SCOPES);

const ConfigurationPropertyTypeSchema = z.enum([
  'markdown',
  'string',
  'number',
  'integer',
  'boolean',
  'null',
  'array',
  'object',
]);

const ExperimentalFeatureSchema = z.object({
  /** Where users say what they think of it. */
  githubDiscussionLink: z.string().optional(),
  image: z.string().optional(),
});

const IConfigurationPropertySchemaSchema = z.object({
  id: z.string().optional(),
  /** Shown instead of the key. */
  displayName: z.string().trim().min(1).optional(),
  type: z.union([ConfigurationPropertyTypeSchema, z.array(ConfigurationPropertyTypeSchema)]).optional(),
  /** A value, or where it comes from: `env:NAME`, `file:path`, or a list of these of which the first found counts. */
  default: z.unknown().optional(),
  /** The extension under whose entry the settings pages show the property. */
  group: z.string().optional(),
  description: z.string().optional(),
  placeholder: z.string().optional(),
  markdownDescription: z.string().optional(),
  minimum: z.number().optional(),
  /** A text names a bound that the page resolves, such as `HOST_TOTAL_CPU`. */
  maximum: z.union([z.number(), z.string()]).optional(),
  /** The kind of input: `file`, `folder`, `password`, `cpu`, `memory`, `diskSize`. */
  format: z.string().optional(),
  step: z.number().optional(),
  /** Where the page offers the property. */
  scope: z.union([ConfigurationScopeNameSchema, z.array(ConfigurationScopeNameSchema)]).optional(),
  readonly: z.boolean().optional(),
  /** Never shown: state that the application keeps as a setting. */
  hidden: z.boolean().optional(),
  enum: z.array(z.string()).optional(),
  /** A when-clause over the context values. */
  when: z.string().optional(),
  experimental: ExperimentalFeatureSchema.optional(),
});

const ExtensionIdSchema = z.object({ id: z.string() });

export const IConfigurationNodeSchema = z.object({
  id: z.string(),
  type: z.union([z.string(), z.array(z.string())]).optional(),
  title: z.string(),
  description: z.string().optional(),
  /** By dotted key, in the order in which they are shown. */
  properties: z.record(z.string(), IConfigurationPropertySchemaSchema).optional(),
  scope: ConfigurationScopeNameSchema.optional(),
  extension: ExtensionIdSchema.optional(),
});

export const IConfigurationPropertyRecordedSchemaSchema = IConfigurationPropertySchemaSchema.extend({
  /** The title of the node that declares the property. */
  title: z.string(),
  parentId: z.string(),
  extension: ExtensionIdSchema.optional(),
  /** The administrator has locked the setting. */
  locked: z.boolean().optional(),
});

/** What there is to say of a feature that a setting switches on for a trial. */
export interface ExperimentalFeature extends z.infer<typeof ExperimentalFeatureSchema> {}

/** One declared setting. */
export interface IConfigurationPropertySchema extends z.infer<typeof IConfigurationPropertySchemaSchema> {}

/** A group of settings that a service or an extension contributes. */
export interface IConfigurationNode extends z.infer<typeof IConfigurationNodeSchema> {}

/** A registered setting, as the registry keeps it and the page gets it. */
export interface IConfigurationPropertyRecordedSchema
  extends z.infer<typeof IConfigurationPropertyRecordedSchemaSchema> {}

export interface ConfigurationUpdate {
  /** Dotted keys whose value or declaration changed. */
  properties: string[];
}

export interface ConfigurationChange {
  /** The dotted key. */
  key: string;
  /** Absent when the setting was removed. */
  value?: unknown;
  scope: ConfigurationScope;
}

/** The settings of the application and of its extensions: what there is to set, and the current values. */
export interface IConfigurationRegistry {
  /** A setting was declared, withdrawn or updated. */
  readonly onDidUpdateConfiguration: Event<ConfigurationUpdate>;
  /** `updateConfigurationValue` changed a value. */
  readonly onDidChangeConfiguration: Event<ConfigurationChange>;
  /** The same in the form in which extensions hear of it. */
  readonly onDidChangeConfigurationAPI: Event<ConfigurationChangeEvent>;

  /** Declares settings; disposing withdraws them. Their values stay. */
  registerConfigurations(configurations: IConfigurationNode[]): Disposable;
  deregisterConfigurations(configurations: IConfigurationNode[]): void;
  /** Withdraws all that were declared for the extension, by whomever. */
  deregisterExtension(extensionId: string): void;
  /** Both at once, announced once. */
  updateConfigurations(configurations: { add: IConfigurationNode[]; remove: IConfigurationNode[] }): void;
  getConfigurationProperties(): Record<string, IConfigurationPropertyRecordedSchema>;

  getConfiguration(section?: string, scope?: ConfigurationScope): Configuration;
  /** Writes the value of a dotted key in each scope, or removes it when there is none, and announces the change. */
  updateConfigurationValue(
    key: string,
    value?: unknown,
    scope?: ConfigurationScope | ConfigurationScope[],
  ): Promise<void>;

  /**
   * Allows more values for a setting; disposing takes them back. A user who chose one gets `valueWhenRemoved`, or keeps
   * the choice where there is none.
   */
  addConfigurationEnum(key: string, values: string[], valueWhenRemoved?: unknown): Disposable;
  removeConfigurationEnum(key: string, values: string[], valueWhenRemoved?: unknown): void;
}

/** Under this symbol the container holds the `IConfigurationRegistry`. */
export const IConfigurationRegistry = Symbol.for('IConfigurationRegistry');

import { isMap, isSeq, type YAMLMap, type YAMLSeq } from 'yaml';
import { readKubeconfigYaml } from './kubeconfigYaml.ts';
import { YamlText } from './YamlText.ts';

export interface ContextFields {
  name: string;
  /** Empty for none. */
  namespace: string;
  cluster: string;
  user: string;
}

/** With which somebody logs in through an identity provider. */
export interface LoginTokens {
  idToken: string;
  refreshToken: string;
}

export interface RenewedLogin extends LoginTokens {
  user: string;
  /** Those that were replaced. */
  former: LoginTokens;
}

/** Changes the contexts in the text of a kubeconfig. All else that is in it stays, known or not, as it is written. */
export class KubeconfigEditor {
  readonly #yaml: YamlText;

  constructor(text: string) {
    this.#yaml = new YamlText(text);
  }

  setCurrentContext(name: string): void {
    if (name) this.#find(name);
    this.#yaml.set(this.#yaml.root, 'current-context', name);
  }

  /** Answers with the copy's name. */
  duplicateContext(name: string): string {
    const context = this.#find(name);
    const names = this.#contexts.map(nameOf);
    let number = 1;
    while (names.includes(`${name}-${number}`)) number++;
    const copy = `${name}-${number}`;
    this.#yaml.duplicate(this.#listOf('contexts'), context, 'name', copy);
    return copy;
  }

  updateContext(name: string, fields: ContextFields): void {
    const context = this.#find(name);
    if (fields.name !== name && this.#contexts.some(other => nameOf(other) === fields.name)) {
      throw new Error(`A context named "${fields.name}" exists already.`);
    }
    const details = context.get('context');
    if (!isMap(details)) throw new Error(`The context "${name}" has no fields.`);
    const change = (map: YAMLMap, key: string, value: string | undefined): void => {
      if ((map.get(key) ?? undefined) !== value) this.#yaml.set(map, key, value);
    };
    change(context, 'name', fields.name);
    change(details, 'cluster', fields.cluster);
    change(details, 'user', fields.user);
    change(details, 'namespace', fields.namespace || undefined);
    if (this.#currentContext === name) change(this.#yaml.root, 'current-context', fields.name);
  }

  /** Takes along the cluster and the user that no other context has. */
  deleteContext(name: string): void {
    const context = this.#find(name);
    this.#yaml.remove(this.#listOf('contexts'), context);
    const others = this.#contexts.filter(other => other !== context);
    for (const [list, key] of [
      ['clusters', 'cluster'],
      ['users', 'user'],
    ] as const) {
      const used = context.getIn(['context', key]);
      if (others.some(other => other.getIn(['context', key]) === used)) continue;
      const entry = this.#itemsOf(list).find(item => nameOf(item) === used);
      if (entry) this.#yaml.remove(this.#listOf(list), entry);
    }
    if (this.#currentContext === name) this.setCurrentContext('');
  }

  /** Does nothing when the login is another one by now: somebody has renewed it, or the file is another user's. */
  renewLogin({ user, former, idToken, refreshToken }: RenewedLogin): void {
    const config = this.#itemsOf('users')
      .find(item => nameOf(item) === user)
      ?.getIn(['user', 'auth-provider', 'config']);
    if (!isMap(config)) return;
    const isFormer = (key: string, token: string): boolean => (config.get(key) ?? '') === token;
    if (!isFormer('id-token', former.idToken) || !isFormer('refresh-token', former.refreshToken)) return;
    this.#yaml.set(config, 'id-token', idToken);
    this.#yaml.set(config, 'refresh-token', refreshToken);
  }

  /** Fails when nobody could read the changed text. */
  toString(): string {
    const text = this.#yaml.toString();
    try {
      readKubeconfigYaml(text);
    } catch (cause: unknown) {
      // It has aliases for what is gone.
      const message = 'Other entries of the kubeconfig refer to what would go. Please edit the file itself.';
      throw new Error(message, { cause });
    }
    return text;
  }

  get #currentContext(): unknown {
    return this.#yaml.root.get('current-context');
  }

  get #contexts(): YAMLMap[] {
    return this.#itemsOf('contexts');
  }

  #find(name: string): YAMLMap {
    const context = this.#contexts.find(item => nameOf(item) === name);
    if (!context) throw new Error('Context name was not found in kube config');
    return context;
  }

  #itemsOf(key: string): YAMLMap[] {
    const list = this.#yaml.root.get(key);
    return isSeq(list) ? list.items.filter(item => isMap(item)) : [];
  }

  #listOf(key: string): YAMLSeq {
    const list = this.#yaml.root.get(key);
    if (!isSeq(list)) throw new Error(`It has no ${key}.`);
    return list;
  }
}

function nameOf(item: YAMLMap): unknown {
  return item.get('name');
}

/*
 * Turns the user's feedback into the address of a prefilled GitHub issue, and supplies the texts
 * and links that go with it. For an issue, the started extensions are gathered first if wanted,
 * then the fields are encoded into a query, and the finished address has to pass two checks before
 * it goes to the browser. The system's name is worked out once, on construction, and a platform
 * without a name makes that fail.
 */
import type { FeedbackMessages, GitHubFeedbackLinks, GitHubIssue } from '@velkor-desktop/core-api/feedback';
import { refusePlaceholder } from '@velkor-desktop/core-api/refusePlaceholder';
import { inject, injectable } from 'inversify';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { ExtensionList } from './ExtensionList.ts';
import { SystemInfo } from './SystemInfo.ts';

/** How many characters of an address Windows opens, and about how many GitHub takes. */
const WINDOWS_LIMIT = 2081;
const GITHUB_LIMIT = 8000;

/** Helps the user to tell the makers what is wrong or missing. */
@injectable()
export class FeedbackHandler {
  readonly #systemInfo: SystemInfo;

  constructor(
    @inject(ExtensionLoader) private readonly extensions: ExtensionList,
    @inject(ExternalLinks) private readonly links: Pick<ExternalLinks, 'openTrusted'>,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration)
    private readonly product: Pick<ProductConfiguration, 'name' | 'GitHubFeedbackLinks' | 'feedbackLinks'>,
  ) {
    this.#systemInfo = new SystemInfo(host);
  }

  getFeedbackMessages(): FeedbackMessages {
    const { name } = this.product;
    return {
      experienceLabel: `How was your experience with ${name}`,
      thankYouMessage: `Your input is valuable in helping us better understand and tailor ${name}.`,
      gitHubStarsMessage: `Like ${name}? Give us a star on GitHub`,
    };
  }

  getGitHubFeedbackLinks(): GitHubFeedbackLinks {
    return this.product.GitHubFeedbackLinks;
  }

  getFeedbackLinks(): Readonly<Record<string, string>> {
    return this.product.feedbackLinks;
  }

  /** Opens a new issue with these contents in the user's browser, where the user can still change it. */
  async openGitHubIssue(issue: GitHubIssue): Promise<void> {
    const { issues } = this.product.GitHubFeedbackLinks;
    // The call then resolves without an error, and only the log tells that nothing was opened.
    if (!issues) {
      console.error('No GitHub issues link found, cannot preview new GitHub issue');
      return;
    }
    // With no extension started, the heading is sent alone. A feature request gathers the list as
    // well, but its form has no field for it.
    const extensions = issue.includeExtensionInfo
      ? `**Enabled Extensions**\n${await this.getStartedExtensions()}`
      : undefined;
    const address = `${issues}/new?${this.toQueryParameters(issue, extensions)}`;
    // A shorter description would be of no use without a tracker.
    refusePlaceholder(address);
    // What counts is the encoded length: a space stays one character as +, but & takes three as
    // %26 and é takes six. An address of exactly the limit is still opened.
    if (address.length > (isWindows(this.host) ? WINDOWS_LIMIT : GITHUB_LIMIT)) {
      throw new Error(
        'The description is too long for a link. Cut a part of it out here, and paste it there.',
      );
    }
    await this.links.openTrusted(address);
  }

  async getStartedExtensions(): Promise<string> {
    const extensions = await this.extensions.listExtensions();
    // The filter makes a new array, so sorting leaves the read-only list as it was. Names decide
    // the order, though the lines show ids.
    return extensions
      .filter(({ state }) => state === 'started')
      .sort((a, b) => a.name.localeCompare(b.name))
      .map(({ id }) => `- ${id}`)
      .join('\n');
  }

  getOsInfo(): string {
    return this.#systemInfo.getSystemName();
  }

  /** The fields of the issue tracker's form. */
  toQueryParameters(
    { category, title, description, includeSystemInfo }: GitHubIssue,
    additionalContext?: string,
  ): URLSearchParams {
    // Encodes each value, so that an & or a line break in the user's text can't begin another
    // field.
    const parameters = new URLSearchParams({ title });
    switch (category) {
      case 'feature':
        parameters.append('template', 'feature_request.yml');
        parameters.append('solution', description);
        break;
      case 'bug':
        parameters.append('template', 'bug_report.yml');
        parameters.append('bug-description', description);
        if (includeSystemInfo) parameters.append('os', this.getOsInfo());
        if (additionalContext) parameters.append('additional-context', additionalContext);
        break;
      default:
        // Types don't hold at run time, so an unforeseen category fails here instead of opening an
        // issue without a template.
        throw new Error(`unknown category ${category}`);
    }
    return parameters;
  }
}

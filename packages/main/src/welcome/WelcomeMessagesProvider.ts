import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { welcome } from '@velkor-desktop/core-api/bridge/welcome';
import type { LearningGuideConfig } from '@velkor-desktop/core-api/learning-guide-config';
import type { WelcomeMessages } from '@velkor-desktop/core-api/welcome-messages';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { rotateList } from './rotateList.ts';

/** The product's greetings, and its guides for those who want to learn. */
@injectable()
export class WelcomeMessagesProvider implements HandlersOf<typeof welcome> {
  constructor(
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
    @inject(Host) private readonly host: Host,
  ) {}

  getWelcomeMessages(): WelcomeMessages {
    return {
      getStartedMessage: `Get started with ${this.product.name}`,
      welcomeMessage: `Welcome to ${this.product.name}`,
    };
  }

  /** Begins with another guide every hour, so that all of them get seen. */
  listGuides(): readonly LearningGuideConfig[] {
    return rotateList(this.product.learningCenter.guides, this.host.now().getHours());
  }
}

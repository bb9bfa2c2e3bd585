import { Logger } from 'Morlan/mobile/common/Logger';

/** What others have written and the client contains. */
export interface CreditsDocument {
  introduction: string;
  components: readonly { name: string; licence: string }[];
}

export const Credits = new (class Credits {
  /** The build writes it. Where the sources are served as they are, there is none. */
  creditsFilePath = '/data/credits.json';

  /** Gives nothing when the document can't be read. */
  async getCredits(): Promise<CreditsDocument | undefined> {
    const path = this.creditsFilePath;
    Logger.info(`Loading local file ${path}`);
    try {
      const response = await fetch(path);
      if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
      const credits = await response.json();
      Logger.verbose(`Successfully loaded the file: ${path}`);
      return credits;
    } catch (failure) {
      Logger.error(`Failed to load the file: "${path}". Failure response: ${failure}`);
      return undefined;
    }
  }
})();

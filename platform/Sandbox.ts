import { facility } from './facility';

/** What scripts and the application hand each other. Dates arrive as dates, but inside of a list or an object as texts. */
export interface Operations {
  readonly [name: string]: (...values: any[]) => unknown;
}

/** Calls one of these operations by its name. */
export type Call<Own extends Operations> = <Name extends keyof Own>(
  name: Name,
  ...values: Parameters<Own[Name]>
) => ReturnType<Own[Name]>;

/**
 * A world of its own for scripts that aren't the client's: they see their language, each other and what is given to
 * them, and nothing else. Values get in and out as copies. All of it happens at once, as with any call.
 */
export interface Sandbox {
  /** Runs a script. What it declares stays for those after it. Fails with what the script fails with. */
  run(script: string, name: string): void;
  /** Runs a script that is one function, in strict mode. It gets these operations, and returns its own for the client to call. */
  connect<Own extends Operations>(script: string, name: string, operations: Operations): Call<Own>;
}

export interface SandboxFacility {
  /**
   * Loads the script engine. Each call from outside into the new sandbox is stopped after so many milliseconds, or when
   * it fills the memory.
   */
  open(timeLimit: number): Promise<Sandbox>;
}

class BrowserSandbox implements SandboxFacility {
  async open(timeLimit: number): Promise<Sandbox> {
    const { ScriptEngine } = await import('./ScriptEngine');
    return ScriptEngine.start(timeLimit);
  }
}

export const sandbox = facility('Sandbox', new BrowserSandbox());

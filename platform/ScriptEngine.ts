import releaseSync from '@jitl/quickjs-wasmfile-release-sync';
import wasmLocation from '@jitl/quickjs-wasmfile-release-sync/wasm?url';
import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  type QuickJSContext,
  type QuickJSHandle,
  type VmCallResult,
} from 'quickjs-emscripten-core';
import { localTime } from './localTime';
import type { Call, Operations, Sandbox } from './Sandbox';
import scriptDate from './scriptDate.js?raw';
import link from './scriptLink.js?raw';

/** Bytes. With more, endless recursion would damage the engine before it is noticed. */
const MAX_STACK_SIZE = 256 * 1024;

const MEGABYTE = 1024 * 1024;
const MAX_MEMORY = 128 * MEGABYTE;
/** So much stays free, or the script is stopped: one that goes on without memory would damage the engine. */
const RESERVE = 16 * MEGABYTE;

/** How WebAssembly counts memory. */
const PAGE = 64 * 1024;

/** The engine's memory, from which it takes blocks and gives them back. */
interface Heap {
  _malloc(size: number): number;
  _free(block: number): void;
}

/** What a script failed with. Its message begins with the name that the error had there. */
class ScriptFailure extends Error {
  override readonly name = '';

  constructor(thrown: any) {
    const { name, message, stack } = Object(thrown);
    super(message === undefined ? String(thrown) : `${name}: ${message}`);
    this.stack = stack;
  }
}

const pack = (value: unknown) => (value instanceof Date ? { $date: value.getTime() } : value);
const unpack = (value: any) => (value?.$date === undefined ? value : new Date(value.$date ?? Number.NaN));

/** A JavaScript engine of its own, with its own memory and built-in objects. */
export class ScriptEngine implements Sandbox {
  readonly #context: QuickJSContext;
  readonly #heap: Heap;
  readonly #timeLimit: number;
  /** When the call that is under way is stopped, with all calls inside of it. */
  #end: number | undefined;

  static async start(timeLimit: number): Promise<ScriptEngine> {
    const wasmMemory = new WebAssembly.Memory({ initial: (16 * MEGABYTE) / PAGE, maximum: MAX_MEMORY / PAGE });
    const engine = await newQuickJSWASMModuleFromVariant(newVariant(releaseSync, { wasmLocation, wasmMemory }));
    const { module: heap } = engine.getFFI() as unknown as { module: Heap };
    const scripts = new ScriptEngine(engine.newContext(), heap, timeLimit);
    scripts.connect(scriptDate, 'scriptDate', localTime);
    return scripts;
  }

  private constructor(context: QuickJSContext, heap: Heap, timeLimit: number) {
    this.#context = context;
    this.#heap = heap;
    this.#timeLimit = timeLimit;
    context.runtime.setMaxStackSize(MAX_STACK_SIZE);
    context.runtime.setInterruptHandler(() => performance.now() > this.#end! || !this.#hasReserve());
  }

  run(script: string, name: string): void {
    this.#evaluate(script, name, false).dispose();
  }

  connect<Own extends Operations>(script: string, name: string, operations: Operations): Call<Own> {
    const context = this.#context;
    const ask = context.newFunction('ask', (question) => {
      const [operation, ...values] = JSON.parse(context.getString(question));
      const answer = JSON.stringify(pack(operations[operation]!(...values.map(unpack))));
      return answer === undefined ? context.undefined : context.newString(answer);
    });
    const names = context.newString(JSON.stringify(Object.keys(operations)));
    const answerer = this.#call(this.#evaluate(link, 'link'), ask, names, this.#evaluate(script, name));
    return (operation, ...values) => {
      const question = context.newString(JSON.stringify([operation, ...values.map(pack)]));
      const answer = this.#call(answerer, question).consume((text) => context.dump(text));
      return answer === undefined ? undefined : unpack(JSON.parse(answer));
    };
  }

  #hasReserve(): boolean {
    const block = this.#heap._malloc(RESERVE);
    this.#heap._free(block);
    return block !== 0;
  }

  #evaluate(script: string, name: string, strict = true): QuickJSHandle {
    return this.#inTime(() => this.#context.evalCode(script, name, { strict }));
  }

  #call(operation: QuickJSHandle, ...values: QuickJSHandle[]): QuickJSHandle {
    try {
      return this.#inTime(() => this.#context.callFunction(operation, this.#context.undefined, ...values));
    } finally {
      for (const value of values) value.dispose();
    }
  }

  #inTime(work: () => VmCallResult<QuickJSHandle>): QuickJSHandle {
    const outer = this.#end;
    this.#end ??= performance.now() + this.#timeLimit;
    try {
      const result = work();
      if (result.error) throw new ScriptFailure(result.error.consume((thrown) => this.#context.dump(thrown)));
      return result.value;
    } finally {
      this.#end = outer;
    }
  }
}

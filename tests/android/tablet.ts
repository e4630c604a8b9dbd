import { fork } from "node:child_process";
import { expect } from "@playwright/test";
import type { Message, Request } from "./app";
import type { NativeCall } from "./nativeModule";

/**
 * Starts the Android app on a simulated tablet. `folder`: the tablet's storage, which still has the
 * data of earlier starts. All functions reject if the app has had any error so far.
 */
export function startApp(bundle: string, folder: string) {
  const app = fork("tests/android/app.ts", [bundle, folder], {
    execArgv: ["--import", "tsx"],
    serialization: "advanced",
  });
  // If a test fails, the app may be in an endless loop.
  process.on("exit", () => app.kill("SIGKILL"));
  const calls: NativeCall[] = [];
  const errors: string[] = [];
  let onAnswer: (answer: never) => void = () => {};
  let onError = () => {};
  const addError = (error: string) => {
    errors.push(error);
    onError();
  };
  app.on("message", (message: Message) => {
    if ("call" in message) calls.push(message.call);
    else if ("error" in message) addError(message.error);
    else onAnswer(message.answer as never);
  });
  app.on("exit", (code) => code && addError("The process has ended. It has printed the reason."));

  function ask<Answer>(request: Request): Promise<Answer> {
    return new Promise((resolve, reject) => {
      onAnswer = resolve;
      onError = () => reject(new Error(`The app has failed:\n${errors.join("\n")}`));
      if (errors.length > 0) onError();
      else app.send(request);
    });
  }

  /** Waits until the screen has this button or field, and sends it the event. */
  async function use(name: string | RegExp, event: string, details = {}): Promise<void> {
    const options = { intervals: [50], message: String(name) };
    await expect.poll(() => ask({ name, event, details }), options).toBe("done");
  }

  let typedTexts = 0;
  return {
    /** Waits until the app calls this native function, and returns the arguments. */
    async waitForCall(name: string): Promise<unknown[]> {
      const findCall = () => calls.find((call) => call.name === name);
      await expect.poll(() => ask({}).then(findCall), { message: name }).toBeTruthy();
      return findCall()?.args ?? [];
    },
    readTexts: () => ask<string[]>({}),
    tap: (name: string | RegExp) => use(name, "topClick"),
    async type(name: string | RegExp, text: string): Promise<void> {
      typedTexts += 1;
      await use(name, "topChange", { text, eventCount: typedTexts });
    },
    submit: (name: string | RegExp) => use(name, "topSubmitEditing"),
    moveToBackground: () =>
      ask({ event: "appStateDidChange", details: { app_state: "background" } }),
    /** Ends the app without any warning, as Android does if it needs the memory. */
    async kill(): Promise<void> {
      await ask({});
      app.kill("SIGKILL");
    },
  };
}

export type Tablet = ReturnType<typeof startApp>;

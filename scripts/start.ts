import { type DemoBackend, startDemoBackend } from "../demo/backend";
import { buildApp, getBuildFolder, isBuilt } from "./appBuild";

const port = Number(process.env.PORT || 4173);

async function start(): Promise<void> {
  const backend = await startDemoBackend({ port, staticDir: getBuildFolder("web") });
  if (!isBuilt("web")) {
    console.log("Building the app, which can take a minute ...");
    const { ok, output } = await buildApp("web");
    if (!ok) {
      await backend.close();
      throw new Error(`${output}\nThe app could not be built.`);
    }
  }
  console.log(createWelcomeText(backend));
}

function createWelcomeText({ url, merchant }: DemoBackend): string {
  const [branch, otherBranch] = merchant.branches;
  const terminal = branch?.terminals.find(({ tag }) => tag === "kasir");
  const cashier = merchant.staff.find(({ role }) => role === "Merchant Staff");
  const owner = merchant.staff.find(({ role }) => role === "Merchant Owner");
  const otherTerminal = otherBranch?.terminals.find(({ tag }) => tag === "kasir");
  const otherCashier = merchant.staff.find(
    ({ branchIds }) => otherBranch && branchIds[0] === otherBranch.id && branchIds.length === 1,
  );
  return `
Tamboru runs at ${url} with a demo merchant. Ctrl+C ends it.

  1. Make this device a till
     Branch        ${branch?.name}
     Terminal      ${terminal?.name} (${terminal?.code})
     Terminal PIN  ${terminal?.pin}

  2. Sign in as the cashier
     User          ${cashier?.username}
     Password      ${cashier?.password}
     Staff PIN     ${cashier?.pin}   also to clock in, under Attendance

  3. Open a shift, and close it in the evening
     Owner's PIN   ${owner?.pin}   without a network the cashier's own will do
     Owner's ID    ${owner?.id}   with the PIN, to void what was sold
     A count that is far off awaits the owner: ${owner?.username}, ${owner?.password}

  ${otherBranch?.name} sells in dollars
     Terminal      ${otherTerminal?.name} (${otherTerminal?.code}), PIN ${otherTerminal?.pin}
     User          ${otherCashier?.username}, ${otherCashier?.password}, PIN ${otherCashier?.pin}

What the tills send is shown at ${url}/demo, with all terminals and staff, and their PINs.
There guests can order online, and the server can be made to fail.
What they print comes out at ${url}/demo/printer: every network address has a printer there.
`;
}

start().catch((error: NodeJS.ErrnoException) => {
  const isPortInUse = error.code === "EADDRINUSE";
  const advice = `Port ${port} is taken. End the program that uses it, or choose another port: PORT=${port + 1} npm start`;
  console.error(isPortInUse ? advice : error.message);
  process.exitCode = 1;
});

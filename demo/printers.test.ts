/*
 * Sends prints to a running demo backend over HTTP, then checks the status, the stored papers and
 * the page that shows them. A print is answered with 200 if it was stored, 503 if its printer is
 * off, and 400 if it was refused.
 */
import { type DemoBackend, startDemoBackend } from "./backend";
import { printedTextsOf } from "./paper";

const CASHIER = "192.168.1.60";
const KITCHEN = "192.168.1.61";

let backend: DemoBackend;
// Starts a new backend for each test, so that papers, switched-off printers and troubles don't
// carry over.
beforeEach(async () => {
  backend = await startDemoBackend();
});
afterEach(() => backend.close());

const post = (path: string, body: object) =>
  fetch(`${backend.url}/${path}`, { method: "POST", body: JSON.stringify(body) });

/**
 * JSON can't hold raw bytes, so the stream travels as base64, with one byte for each character.
 */
async function print(host: string, stream: string, port = 9100) {
  const data = Buffer.from(stream, "latin1").toString("base64");
  return (await post("demo/printer", { host, port, data })).status;
}

/**
 * Leaves out looks, QR codes, pictures and cuts: only address and texts are compared.
 */
const printed = () =>
  backend.printers.papers.map(({ address, parts }) => [address, ...printedTextsOf(parts)]);

test("each address has its own printer, which can be switched off", async () => {
  expect(await print(CASHIER, "Kopi\n")).toBe(200);
  await post("demo/printer/switch", { address: `${CASHIER}:9100`, isOn: false });
  // This print is lost, not kept for later. `Teh` is in the list below only because it is sent
  // again.
  expect(await print(CASHIER, "Teh\n")).toBe(503);
  expect(await print(KITCHEN, "Roti\n")).toBe(200);
  backend.printers.turnOn(`${CASHIER}:9100`);
  expect(await print(CASHIER, "Teh\n")).toBe(200);
  expect(printed()).toEqual([
    [`${CASHIER}:9100`, "Kopi"],
    [`${KITCHEN}:9100`, "Roti"],
    [`${CASHIER}:9100`, "Teh"],
  ]);
});

test("printers work while the backend can't be reached", async () => {
  await post("demo/trouble", { name: "unreachable" });
  expect(await print(CASHIER, "Kopi\n")).toBe(200);
  expect(printed()).toHaveLength(1);
});

test("refuses commands that the app doesn't send, and invalid addresses", async () => {
  // No known command begins with `\x1bd`. The whole document is refused, even the complete line
  // before it.
  expect(await print(CASHIER, "Kopi\n\x1bd\x04")).toBe(400);
  // The highest port is 65535, and no part of an IPv4 address can be above 255.
  expect(await print(CASHIER, "Kopi\n", 99999)).toBe(400);
  expect(await print("192.168.1.600", "Kopi\n")).toBe(400);
  expect(printed()).toEqual([]);
});

test("the printer page shows the newest document first", async () => {
  const fetchPrinterPage = async () => (await fetch(`${backend.url}/demo/printer`)).text();
  // A reset alone prints nothing, so no paper may appear.
  await print(CASHIER, "\x1b@");
  expect(await fetchPrinterPage()).not.toContain("<figure");

  await print(CASHIER, `${"-".repeat(32)}\n\x1d!\x11Kopi Lembayung Kemang\n`);
  // Sent last, so its 48 columns must come first. The tag in its text must show up as text, not as
  // an element.
  await print(KITCHEN, `${"-".repeat(48)}\n\x1bE\x01<img src=x>\n\x1dV\x00`);
  const page = await fetchPrinterPage();
  expect(page.match(/--columns: \d+/g)).toEqual(["--columns: 48", "--columns: 32"]);
  // Letters of double width: 16 fit in a line.
  expect(page).toContain('<div class="large">Kopi Lembayung K</div><div class="large">emang</div>');
  expect(page).toContain('<div class="bold">&#60;img src=x&#62;</div>');
});

import { existsSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { pictures } from "./pictures";

// Uses the Android code with real files. Addresses of folders end with a slash, as on a tablet.
jest.mock("./pictures", () => jest.requireActual("./pictures.android"));
jest.mock("./camera", () => ({}));
jest.mock("./expoPictures", () => ({}));
jest.mock("expo-file-system", () => {
  const fs = jest.requireActual("node:fs");
  const { tmpdir } = jest.requireActual("node:os");
  const { fileURLToPath: toPath, pathToFileURL } = jest.requireActual("node:url");
  class Entry {
    uri: string;
    constructor(parent: string | Entry, name = "") {
      this.uri = (typeof parent === "string" ? parent : parent.uri) + name;
    }
    get exists() {
      return fs.existsSync(toPath(this.uri));
    }
    delete() {
      fs.unlinkSync(toPath(this.uri));
    }
  }
  class Directory extends Entry {
    constructor(parent: string | Entry, name: string) {
      super(parent, `${name}/`);
    }
    info() {
      return this.exists ? { files: fs.readdirSync(toPath(this.uri)) } : {};
    }
  }
  const device = `${pathToFileURL(fs.mkdtempSync(`${tmpdir()}/device-`)).href}/`;
  const Paths = { cache: new Directory(device, "cache"), document: new Directory(device, "files") };
  return { File: Entry, Directory, Paths, device };
});

/** The address of the simulated device's folder. */
const { device } = jest.requireMock("expo-file-system");
afterAll(() => rmSync(fileURLToPath(device), { recursive: true }));

test("only files that the camera, the gallery dialog and the scaling have written are deleted", async () => {
  const createFile = (path: string) => {
    const { href } = new URL(path, device);
    mkdirSync(fileURLToPath(new URL(".", href)), { recursive: true });
    writeFileSync(fileURLToPath(href), "picture");
    return href;
  };
  const cached = ["cache/Camera/1.jpg", "cache/ImageManipulator/2.jpg"].map(createFile);
  const others = ["cache/http-cache/3", "files/photos/EX-4.jpg", "DCIM/Camera/5.jpg"].map(
    createFile,
  );
  expect(await pictures.listCachedFiles()).toEqual(cached);
  const pictureOfOtherApp = "content://media/external/images/6";
  for (const address of [...cached, ...cached, ...others, pictureOfOtherApp, ""]) {
    await pictures.deleteCachedFile(address);
  }
  const left = [...cached, ...others].filter((address) => existsSync(fileURLToPath(address)));
  expect(left).toEqual(others);
});

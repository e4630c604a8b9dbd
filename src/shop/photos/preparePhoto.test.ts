import { unitPictures } from "../../platform/pictures.unit";
import { preparePhoto, takePhoto } from "./preparePhoto";

const warn = jest.spyOn(console, "warn").mockImplementation(() => {});
beforeEach(() => {
  warn.mockClear();
  Object.assign(unitPictures, {
    photo: null,
    picture: null,
    scaled: "file:///small.jpg",
    sizes: [],
  });
});

test.each([
  [1280, 960, []],
  [1281, 100, [{ width: 1280, quality: 0.7 }]],
  [2000, 3000, [{ height: 1280, quality: 0.7 }]],
  [1500, 1500, [{ width: 1280, quality: 0.7 }]],
])("a photo of %d × %d pixels is made smaller if it is too large", async (width, height, sizes) => {
  const prepared = sizes.length > 0 ? "file:///small.jpg" : "file:///a.jpg";
  expect(await preparePhoto(" file:///a.jpg ", width, height)).toBe(prepared);
  expect(unitPictures.sizes).toEqual(sizes);
  expect(warn).not.toHaveBeenCalled();
});

test.each([
  ["without a size", 0, "file:///small.jpg", "dimensi tak diketahui"],
  ["that can't be scaled", 3000, new Error("out of memory"), "resize gagal.*: out of memory"],
  ["whose scaled file is missing", 3000, "", "hasil kosong"],
])("a photo %s is used unchanged", async (_what, side, scaled, warning) => {
  unitPictures.scaled = scaled;
  expect(await preparePhoto("file:///a.jpg", side, side)).toBe("file:///a.jpg");
  expect(warn).toHaveBeenCalledWith(expect.stringMatching(warning));
});

test("the gallery opens if the camera returns no photo", async () => {
  const picture = (name: string) => ({ uri: `file:///${name}.jpg`, width: 800, height: 600 });
  Object.assign(unitPictures, { photo: picture("camera"), picture: picture("gallery") });
  expect(await takePhoto()).toBe("file:///camera.jpg");
  for (const photo of [null, new Error("not permitted")]) {
    unitPictures.photo = photo;
    expect(await takePhoto()).toBe("file:///gallery.jpg");
  }
  for (const refusal of [null, new Error("no gallery")]) {
    unitPictures.picture = refusal;
    expect(await takePhoto()).toBe("");
  }
});

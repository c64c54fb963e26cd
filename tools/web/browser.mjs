// Headless Chromium that draws in software, for the page's tests and driven runs.
import {execFileSync} from "node:child_process";
import {createRequire} from "node:module";
import {dirname, join} from "node:path";
import {fileURLToPath} from "node:url";

export async function openBrowser(more = []) {
  const installer = join(dirname(fileURLToPath(import.meta.url)), "playwright.sh");
  const folder = execFileSync(installer, {encoding: "utf8"}).trim();
  const {chromium} = createRequire(join(folder, "/"))("playwright-core");
  const browser = await chromium.launch({
    executablePath: "/usr/bin/chromium",
    args: ["--no-sandbox", "--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--ignore-gpu-blocklist", ...more],
  });
  // A computer that does much else takes longer than the usual half a minute.
  const newContext = browser.newContext.bind(browser);
  browser.newContext = async (how) => {
    const context = await newContext(how);
    context.setDefaultTimeout(180000);
    return context;
  };
  return browser;
}

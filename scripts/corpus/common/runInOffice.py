"""Changes, recalculates and saves workbooks in LibreOffice.

Reads a list of jobs as JSON: {source, target, steps}. A step is {sheet, name}, {sheet, isOfRows, isInsertion, first,
count}, or {sheet, filter} with a cell of the filter to reapply. A job that fails, crashes or hangs creates no target
file. The only argument is a folder for LibreOffice's profile.
"""
import json
import os
import signal
import subprocess
import sys
import threading
import time
from pathlib import Path

import uno
from com.sun.star.beans import PropertyValue
from com.sun.star.connection import NoConnectException

TIME_LIMIT = 90
CONNECTION = f"pipe,name=zorvy-shifts-{os.getpid()};urp;"


def start():
    profile = f"-env:UserInstallation={Path(sys.argv[1]).as_uri()}"
    command = ["soffice", profile, "--headless", "--norestore", f"--accept={CONNECTION}"]
    # The command starts another process for the actual work. With a process group, both can be ended.
    return subprocess.Popen(command, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL, start_new_session=True)


def stop(office):
    if office.poll() is None:
        os.killpg(office.pid, signal.SIGKILL)
        office.wait()


def connect(office):
    """Returns the desktop of LibreOffice and the dispatcher that runs menu commands."""
    local = uno.getComponentContext()
    resolver = local.ServiceManager.createInstanceWithContext("com.sun.star.bridge.UnoUrlResolver", local)
    while office.poll() is None:
        try:
            context = resolver.resolve(f"uno:{CONNECTION}StarOffice.ComponentContext")
            services = ("com.sun.star.frame.Desktop", "com.sun.star.frame.DispatchHelper")
            return [context.ServiceManager.createInstanceWithContext(service, context) for service in services]
        except NoConnectException:
            time.sleep(0.2)
    raise RuntimeError("LibreOffice has ended")


def properties(**values):
    return tuple(PropertyValue(Name=name, Value=value) for name, value in values.items())


def run(desktop, dispatcher, job):
    document = desktop.loadComponentFromURL(Path(job["source"]).as_uri(), "_blank", 0, properties(Hidden=True))
    for step in job["steps"]:
        sheet = document.Sheets.getByIndex(step["sheet"])
        if "name" in step:
            sheet.Name = step["name"]
            continue
        if "filter" in step:
            document.CurrentController.select(sheet.getCellRangeByName(step["filter"]))
            dispatcher.executeDispatch(document.CurrentController.Frame, ".uno:DataAreaRefresh", "", 0, ())
            continue
        # On a protected sheet, the step would do nothing without an error.
        if sheet.isProtected():
            sheet.unprotect("")
        lines = sheet.Rows if step["isOfRows"] else sheet.Columns
        (lines.insertByIndex if step["isInsertion"] else lines.removeByIndex)(step["first"], step["count"])
    document.calculateAll()
    document.storeToURL(Path(job["target"]).as_uri(), properties(FilterName="Calc Office Open XML"))
    document.close(True)


office = services = None
try:
    # LibreOffice sometimes crashes for reasons unrelated to the file, so a failed job is tried once more.
    for attempt, job in ((attempt, job) for job in json.load(sys.stdin) for attempt in (1, 2)):
        if Path(job["target"]).exists() or not Path(job["source"]).exists() or job.get("hangs"):
            continue
        office = office or start()
        limit = threading.Timer(TIME_LIMIT, stop, [office])
        began = time.monotonic()
        limit.start()
        try:
            services = services or connect(office)
            run(*services, job)
        except Exception as error:
            job["hangs"] = time.monotonic() - began >= TIME_LIMIT
            if attempt == 2 or job["hangs"]:
                print(f"LibreOffice failed at {job['source']}: {type(error).__name__} {error}")
            stop(office)
            office = services = None
        finally:
            limit.cancel()
finally:
    if office:
        stop(office)
